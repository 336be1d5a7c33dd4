import type { CommandRef } from '#ui/commands';
import type { ViewName } from '#ui/views';

export type GuideTab = 'start' | 'compare' | 'cam' | 'edit' | 'dxf' | 'workspace';

export interface Topic {
  name: string;
  text: string;
  /** Its key is shown beside the name, as the user has it bound. */
  command?: CommandRef;
}

export interface GuideSection {
  tab: GuideTab;
  title: string;
  /** Where the keys of its topics apply. */
  view: ViewName;
  topics: readonly Topic[];
}
