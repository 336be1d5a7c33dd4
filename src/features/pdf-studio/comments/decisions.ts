/**
 * What reviewers have decided on a comment. By the standard each decision is a hidden reply of its own, which answers the
 * comment or the same reviewer's decision before it.
 */
import { textAt } from '#engines/pdf/objects';
import { momentOf } from './dates';
import type { FoundAnnot } from './read';

/** The model of a reader's own ticks, which are nothing that others go by. */
const TICKS = 'Marked';

interface Decision extends FoundAnnot {
  readonly state: string;
}

const isDecision = ({ dict, irt }: FoundAnnot): boolean =>
  irt !== null && textAt(dict, 'State') !== '' && textAt(dict, 'StateModel') !== '';

export const timeOf = ({ dict }: FoundAnnot): number => momentOf(textAt(dict, 'M'))?.getTime() ?? 0;

/** Tells decisions from remarks. The `irt` of both then names the remark that they are about, past all decisions between. */
export function tellDecisions(annots: readonly FoundAnnot[]): { decisions: Decision[]; remarks: FoundAnnot[] } {
  const made = new Map(annots.filter(isDecision).map((annot) => [annot.key, annot]));
  const remarkAnswered = ({ irt }: FoundAnnot, passed: readonly string[] = []): string | null => {
    const decision = irt !== null && !passed.includes(irt) && made.get(irt);
    return decision ? remarkAnswered(decision, [...passed, decision.key]) : irt;
  };
  const placed = annots.map((annot) => ({ ...annot, irt: remarkAnswered(annot) }));
  return {
    decisions: placed
      .filter(({ key, dict }) => made.has(key) && textAt(dict, 'StateModel') !== TICKS)
      .map((annot) => ({ ...annot, state: textAt(annot.dict, 'State') }))
      .sort((a, b) => timeOf(a) - timeOf(b)),
    remarks: placed.filter(({ key }) => !made.has(key)),
  };
}
