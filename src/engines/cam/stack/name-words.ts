import type { Face, FacedRole } from './layer-meta';

/** What the words of a file name say. The last word of each kind counts, as the project's name comes first. */
export interface NameWords {
  words: string[];
  role?: FacedRole | 'outline' | 'drawing';
  /** The word that gave the role. */
  roleWord?: string;
  side?: Face | 'inner';
  /** The B of "mask_b" may also be the revision's. */
  isSideGuessed?: boolean;
}

const ROLES: [NonNullable<NameWords['role']>, RegExp][] = [
  ['copper', /^(copper|cop|cu|etch)$/],
  ['mask', /^(mask|stop|resist|sm|smc|sms)$/],
  ['silk', /^(silk|silks|silkscreen|legend|overlay|posi|ss|tslk|bslk)$/],
  ['paste', /^(paste|cream|stencil|spc|sps)$/],
  ['outline', /^(outline|border|edgecuts|cuts|profile|contour|mech|mechanical)$/],
  ['drawing', /^(fab|fabrication|assy|assembly|courtyard|crt|adhes|adhesive|glue|margin|keepout|eco|user)$/],
  ['drawing', /^(drawings?|dwgs|comments|cmts|dimensions?|document|documentation|drill|drl|drillmap|map)$/],
];

/** In "smc" and "sms", solder mask, the last letter is for the component and the solder side. */
const SIDES: [NonNullable<NameWords['side']>, RegExp][] = [
  ['top', /^(top|front|primary|prm|pri|smc|spc|tslk)$/],
  ['bottom', /^(bot|bottom|btm|back|secondary|sec|sms|sps|bslk)$/],
  ['inner', /^(in|inner|mid)\d+$|^inner$/],
];

const INITIALS = new Map<string, Face>([
  ['t', 'top'],
  ['f', 'top'],
  ['b', 'bottom'],
]);

/** Words that writers run together with their neighbours: "topmask", "silkbot", "toplayer". */
const RUN_TOGETHER = /(silkscreen|silks?|solder|mask|paste|copper|outline|overlay|assembly|layer)/g;

const FILLER = /^(layer|signal|solder|screen|side|print|rev|[a-z]?\d*)$/;

function splitWords(name: string): string[] {
  return name
    .replace(/([a-z\d])([A-Z])/g, '$1 $2')
    .toLowerCase()
    .replace(/paste[^a-z]?mask/, 'paste')
    .replace(/drill[^a-z]?legend/, 'drill')
    .replace(/keep[^a-z]out/, 'keepout')
    .replace(/component[^a-z]?side/, 'top')
    .replace(/solder[^a-z]?side/, 'bottom')
    .replace(/\b([fb])cu\b/, '$1 cu')
    .replace(/(?<![a-z])(sm|ss)(top|bot)/, '$1 $2')
    .replace(RUN_TOGETHER, ' $1 ')
    .split(/[^a-z\d]+/)
    .filter((word) => word !== '');
}

const roleOf = (word = ''): NameWords['role'] =>
  ROLES.find(([, pattern]) => pattern.test(word.replace(/\d+$/, '')))?.[0];

function sideAt(words: readonly string[], index: number): NameWords['side'] {
  const word = words[index];
  // A lone letter is a side only directly before a role, and when it is not a revision's.
  const initial = roleOf(words[index + 1]) && words[index - 1] !== 'rev' ? INITIALS.get(word) : undefined;
  if (initial) return initial;
  return SIDES.find(([, pattern]) => pattern.test(word))?.[0];
}

const PLATING = /\b(non ?|not ?|un ?|n)?(?:plated|pth)\b/;

/** What the name of a drill file says of its holes. */
export function namedPlating(name: string): boolean | undefined {
  const found = PLATING.exec(splitWords(name).join(' '));
  return found ? !found[1] : undefined;
}

export function readNameWords(name: string): NameWords {
  const words = splitWords(name);
  const roleIndex = words.findLastIndex((word) => roleOf(word));
  const sideIndex = words.findLastIndex((_, index) => sideAt(words, index));
  // A role that other words part from a later side belongs to the project's name: "stop-light_Top".
  const between = words.slice(roleIndex + 1, Math.max(0, sideIndex));
  const roleWord = between.every((word) => FILLER.test(word)) ? words[roleIndex] : undefined;
  const role = roleOf(roleWord);
  if (sideIndex >= 0) return { words, role, roleWord, side: sideAt(words, sideIndex) };
  const initial = words[roleIndex + 1];
  return { words, role, roleWord, side: role && INITIALS.get(initial), isSideGuessed: initial === 'b' };
}
