import type { GuideSection, GuideTab, Topic } from './section';

/** The sections of a tab, cut down to the topics that hold every word of the query. */
export function searchGuide(sections: readonly GuideSection[], tab: GuideTab | 'all', query: string): GuideSection[] {
  const words = query.toLowerCase().split(/\s+/);
  const matches = (title: string, { name, text }: Topic): boolean => {
    const searched = `${title} ${name} ${text}`.toLowerCase();
    return words.every((word) => searched.includes(word));
  };
  return sections
    .filter((section) => tab === 'all' || section.tab === tab)
    .map((section) => ({ ...section, topics: section.topics.filter((topic) => matches(section.title, topic)) }))
    .filter(({ topics }) => topics.length > 0);
}
