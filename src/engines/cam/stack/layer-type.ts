/*
 * Decides what a fabrication file is from its name, its extension and the first part of its text.
 * detectLayerType gathers these into one evidence object and hands it to a list of rules, of which
 * the first to answer wins; the order of the list is therefore part of the logic. When no rule
 * answers, the file becomes a generic layer, so a caller gets a result for any input, even without
 * name or text. isCAMText shares the text patterns, but judges by content alone.
 */
import { baseName, extensionOf, withoutExtension } from '#core/file-names';
import { hasGerberParameters, mayBeGerber } from '../formats/gerber/recognise';
import { DRILL_EXTENSIONS, NETLIST_EXTENSIONS } from './file-names';
import {
  BOTTOM_COPPER_ORDER,
  drawingLayer,
  drillLayer,
  type Face,
  type FacedRole,
  facedLayer,
  firstCopper,
  genericLayer,
  innerCopper,
  innerPlane,
  type LayerMeta,
  netlistLayer,
  numberedCopper,
  outlineLayer,
  statedCopper,
} from './layer-meta';
import { type NameWords, readNameWords } from './name-words';

interface Evidence extends NameWords {
  fileName: string;
  /** In lower case, without the extension. */
  stem: string;
  extension: string;
  head: string;
  fileFunction: string[];
}

/**
 * Undefined means that the rule cannot tell and the next one is asked. A rule that answers too
 * readily hides those after it.
 */
type Rule = (evidence: Evidence) => LayerMeta | undefined;

/** Holds all that a file states of itself. */
export const HEAD_LENGTH = 4096;

const NETLIST_LINE = /^(P\s+(JOB|UNITS)|[123]\d7[ \t]|3[0126]7.{29,}X[ +-]*\d+Y)/m;
const DRILL_WORD =
  /M48|^M15\s+G0?[123]|T\d+([FS][\d.]+)*C[\d.]|^;.*Holesize\s+\d+\.\s*=|^T\d+\s+[XY][+-]?[\d.]+[XY\r\n]/im;
/** Writers that must stay readable by old tools put their attributes in comments. */
const FILE_FUNCTION = /(?:%|#@!\s*)TF\.FileFunction,([^%*\r\n]*)/;
const DRILL_SPAN = /(?:drill|drl|via)[_-]?(\d+)[_-](\d+)/;
/** Blind and buried holes by the layers where they end: "board-front-in1", "board-in1-in2". */
const NAMED_SPAN = /(?<![a-z\d])(front|in\d+)[_-](in\d+|back)(?![a-z\d])/;
/**
 * The word must follow a separator or the start, and the digits must end at one: "board_in2" gives
 * 2, "pin2" gives nothing.
 */
const LAYER_NUMBER = /(?:^|[._\s-])(?:layer|lyr|inner|in|sig|signal|plane|gnd|pwr|cu|l)[._-]?(\d{1,3})(?:[._\s-]|$)/;
const FIRST_LAYER = /\bl0*1\b|layer[_-]?0*1\b/;
/**
 * The look-arounds keep the "in" of "main" or "pin" from counting as an inner layer.
 */
const INNER_PLANE = /(?<![a-z])in(?![a-z]).*cu|inner|(gnd|pwr).*plane/;
const CODED_FILM = /^(art|pgp|smd?|ss[tb]|dd|ad[tb])(0\d{1,5})$/;
const REVISION_ENDING = /[._\s-]*(rev|ver|v)?[._\s-]*[ab12]$|(old|new|base|revised)$/;

const FUNCTION_ROLES = new Map<string, FacedRole>([
  ['SOLDERMASK', 'mask'],
  ['LEGEND', 'silk'],
  ['PASTE', 'paste'],
  ['SOLDERPASTE', 'paste'],
]);

const LAYER_EXTENSIONS: [FacedRole, Face, string[]][] = [
  ['copper', 'top', ['gtl', 'cmp', 'top']],
  ['copper', 'bottom', ['gbl', 'sol', 'bot']],
  ['mask', 'top', ['gts', 'stc', 'smt', 'tsm']],
  ['mask', 'bottom', ['gbs', 'sts', 'smb', 'bsm']],
  ['silk', 'top', ['gto', 'plc', 'sst', 'tsk']],
  ['silk', 'bottom', ['gbo', 'pls', 'ssb', 'bsk']],
  ['paste', 'top', ['gtp', 'crc', 'spt', 'tsp']],
  ['paste', 'bottom', ['gbp', 'crs', 'spb', 'bsp']],
];

/** Some writers list in comments which of the board's layers are on the film: "G04 Layer: PIN/SOLDERMASK_BOTTOM*". */
const FILM_ROLE = /^G04 +Layer:.*\/(SOLDERMASK|PASTEMASK|SILKSCREEN)_(TOP|BOTTOM)/im;
const FILM_OF_COPPER = /^G04 +Layer: *ETCH\//im;
const FILM_ROLES: Record<string, FacedRole> = { SOLDERMASK: 'mask', PASTEMASK: 'paste', SILKSCREEN: 'silk' };

/**
 * Gerber parameters overrule a netlist or drill pattern, which may also turn up by chance in a
 * plot.
 */
const isNetlistText = (head: string): boolean => NETLIST_LINE.test(head) && !hasGerberParameters(head);
const isDrillText = (head: string): boolean => DRILL_WORD.test(head) && !hasGerberParameters(head);
const faceOf = (side: NameWords['side']): Face | undefined => (side === 'inner' ? undefined : side);

/**
 * Besides real extensions it is asked for film codes and for the last word of a name. That word
 * may be missing, hence the default.
 */
function layerOfExtension(extension = ''): LayerMeta | undefined {
  const found = LAYER_EXTENSIONS.find(([, , extensions]) => extensions.includes(extension));
  return found && facedLayer(found[0], found[1]);
}

/**
 * "gm3" gives 3. A plain "gm" gives undefined, which outlineLayer names without a number but pairs
 * as number 1.
 */
function mechanicalNumber(extension: string): number | undefined {
  return /^gm\d+$/.test(extension) ? Number(extension.slice(2)) : undefined;
}

const byNetlist: Rule = ({ extension, head }) =>
  NETLIST_EXTENSIONS.includes(extension) || isNetlistText(head) ? netlistLayer() : undefined;

/** The inner layers are counted from 1. */
const depthOf = (end: string): number =>
  end === 'front' ? 1 : end === 'back' ? BOTTOM_COPPER_ORDER : Number(end.slice('in'.length)) + 1;

/**
 * Numbers in the name go before named ends. "via_1-2" gives 1 and 2, "board-in1-in2" gives 2 and
 * 3, because inner layers start below the top copper, and "in2-back" ends at BOTTOM_COPPER_ORDER.
 */
function namedSpan(stem: string): [number, number] | undefined {
  const [, from, to] = DRILL_SPAN.exec(stem) ?? [];
  if (from) return [Number(from), Number(to)];
  const [, first, last] = NAMED_SPAN.exec(stem) ?? [];
  return first ? [depthOf(first), depthOf(last)] : undefined;
}

const byDrill: Rule = ({ fileName, stem, extension, head, fileFunction }) => {
  if (!DRILL_EXTENSIONS.includes(extension) && !isDrillText(head)) return undefined;
  // Some tools plot their drills and routs as Gerber under a drill file's extension.
  if (hasGerberParameters(head)) return drawingLayer(fileName, extension);
  // `Plated,1,2,Blind` arrives in capitals and limits the drill to layers 1 to 2. With any other
  // kind the span is left to the file name.
  const [, from, to, kind] = fileFunction;
  if (kind === 'BLIND' || kind === 'BURIED') return drillLayer([Number(from), Number(to)]);
  return drillLayer(namedSpan(stem));
};

/**
 * Once a purpose is stated this rule does answer, with a drawing for a purpose it does not know,
 * so the weaker evidence of the name cannot override the file's own statement.
 */
const byFileFunction: Rule = ({ fileName, extension, fileFunction, side }) => {
  const [purpose, ...details] = fileFunction;
  if (!purpose) return undefined;
  const stated = details.find((detail) => detail === 'TOP' || detail === 'BOT');
  const face = stated && (stated === 'TOP' ? 'top' : 'bottom');
  if (purpose === 'COPPER') {
    // `Copper,L4,Bot` gives number 4 on the bottom, and `Copper,L2,Inr` has no face and becomes
    // inner. Without a number it is 1, and number 1 is the top whatever face is stated.
    const number = Number(/L(\d+)/.exec(details.join())?.[1] ?? 1);
    return statedCopper(number, number === 1 ? 'top' : (face ?? 'inner'));
  }
  if (purpose === 'PROFILE') return outlineLayer(mechanicalNumber(extension));
  const role = FUNCTION_ROLES.get(purpose);
  if (role) return facedLayer(role, face ?? faceOf(side) ?? 'top');
  return drawingLayer(fileName, fileFunction.join('_'), face ?? faceOf(side));
};

const byExtension: Rule = ({ fileName, extension, words, roleWord }) => {
  // In "silk.top" the extension is only the side.
  if (/^(top|bot)$/.test(extension) && words.at(-2) === roleWord) return undefined;
  const faced = layerOfExtension(extension);
  if (faced) return faced;
  if (/^(gko|gml|gm\d*|dim)$/.test(extension)) return outlineLayer(mechanicalNumber(extension));
  if (/^(g[dg]\d+|gp[tb]|g[tb]a|gd[dl]|as[tb])$/.test(extension)) return drawingLayer(fileName, extension);

  const [, family, digits] = /^(g|gl|gp|l|ly)(\d{1,3})$/.exec(extension) ?? [];
  if (!family) return undefined;
  // "g0" is raised to 1. "g1" then becomes layer 2, as that family counts inner layers only.
  // "board.l1" meets FIRST_LAYER through its own extension and is the top copper, while
  // "board.gl1" stays a numbered layer whose side is open.
  const number = Math.max(1, Number(digits));
  if (family === 'g') return innerCopper(number);
  return FIRST_LAYER.test(fileName.toLowerCase()) && number === 1 ? firstCopper() : numberedCopper(number);
};

/** A code for the role, the copper layer's number, then that of a drawing layer in as many digits: "sm004128.pho". */
const byFilmCode: Rule = ({ fileName, stem, extension }) => {
  const [, code, digits] = CODED_FILM.exec(stem) ?? [];
  if (!code || extension !== 'pho') return undefined;
  // The digits hold two numbers of equal width or just one. "004128" has six, so three are taken
  // and give 4; "0226" has four, so two are taken and give 2.
  const number = Number(digits.slice(0, digits.length % 3 === 0 ? 3 : 2));
  const face = number === 1 ? 'top' : 'bottom';
  if (code === 'art' || code === 'pgp') return number === 1 ? firstCopper() : numberedCopper(number);
  if (code === 'sm' || code === 'smd') return facedLayer(code === 'sm' ? 'mask' : 'paste', face);
  return layerOfExtension(code) ?? drawingLayer(fileName, code);
};

/**
 * Needs both a role and a side. Outlines and drawings are left to the next rule, as they are not
 * among the faced layers.
 */
const byRoleAndSide: Rule = ({ role, side, isSideGuessed }) => {
  const face = faceOf(side);
  if (!face || !role || role === 'outline' || role === 'drawing') return undefined;
  return isSideGuessed ? { ...facedLayer(role, face), isSideGuessed } : facedLayer(role, face);
};

const byMechanicalWord: Rule = ({ fileName, stem, role, roleWord = '', side, isSideGuessed }) => {
  // A layer number further on shows the word to be part of the project's name: "mech-arm_L2".
  if (LAYER_NUMBER.test(stem.slice(stem.lastIndexOf(roleWord)))) return undefined;
  if (role === 'outline') return outlineLayer();
  return role === 'drawing' ? drawingLayer(fileName, roleWord, isSideGuessed ? undefined : faceOf(side)) : undefined;
};

const byFilmLayers: Rule = ({ head }) => {
  const [, role = '', side = ''] = FILM_ROLE.exec(head.toUpperCase()) ?? [];
  // A film that lists copper as well is not taken for its mask, paste or silk, and stays open for
  // the later rules.
  return FILM_ROLES[role] && !FILM_OF_COPPER.test(head)
    ? facedLayer(FILM_ROLES[role], side === 'TOP' ? 'top' : 'bottom')
    : undefined;
};

const byLayerNumber: Rule = ({ stem, side }) => {
  const digits = LAYER_NUMBER.exec(stem)?.[1];
  if (!digits) return undefined;
  const number = Math.max(1, Number(digits));
  // The name has told the side, so the stack need not settle it any more.
  if (side === 'inner') return { ...numberedCopper(number), mayBeOuter: false };
  if (number > 1) return side === 'bottom' ? statedCopper(number, 'bottom') : numberedCopper(number);
  return FIRST_LAYER.test(stem) || side === 'top' ? firstCopper() : numberedCopper(1);
};

const byLoneWord: Rule = ({ stem, words, role, side }) => {
  if (INNER_PLANE.test(stem) || side === 'inner') return innerPlane();
  // A faced role with a side was already taken by byRoleAndSide, so a side that gets here is read
  // as copper.
  if (side) return facedLayer('copper', side);
  if (role === 'outline' || role === 'drawing') return undefined;
  if (role) return { ...facedLayer(role, 'top'), isSideGuessed: true };
  // Films are often named by the extension that other tools would give them: "SST.art".
  return (
    layerOfExtension(words.at(-1)) ?? (words[0] === 'board' || words.at(-1) === 'board' ? outlineLayer() : undefined)
  );
};

/** From the surest evidence to the weakest. */
const RULES = [
  byNetlist,
  byDrill,
  byFileFunction,
  byExtension,
  byFilmCode,
  byRoleAndSide,
  byMechanicalWord,
  byFilmLayers,
  byLayerNumber,
  byLoneWord,
];

/** The parts of the X2 file function, in upper case. */
export function statedFunction(text: string): string[] {
  // Cuts the text itself, since it is exported and may be given a whole file. `Copper,L1,Top`
  // becomes COPPER, L1 and TOP.
  const [, stated] = FILE_FUNCTION.exec(text.slice(0, HEAD_LENGTH)) ?? [];
  return stated?.split(',').map((part) => part.trim().toUpperCase()) ?? [];
}

export function detectLayerType(filename?: string | null, content?: string | null): LayerMeta {
  const fileName = baseName(filename ?? '');
  const extension = extensionOf(fileName);
  const stem = withoutExtension(fileName).toLowerCase();
  const head = (content ?? '').slice(0, HEAD_LENGTH);
  const fileFunction = statedFunction(head);
  // Any other extension may itself be the layer's name: ".StopTop", ".Outline".
  const wordy = /^(gbr|ger|art|pho|gdo)$/.test(extension) ? withoutExtension(fileName) : fileName;
  const evidence = { ...readNameWords(wordy), fileName, stem, extension, head, fileFunction };
  // byDrill has to come before byFileFunction, which would turn a drill file's purpose `Plated`
  // into a drawing and so send it to the Gerber reader.
  for (const rule of RULES) {
    const meta = rule(evidence);
    if (meta) return meta;
  }
  // The ending is cut so that two revisions share a pair key: "foo_rev1" and "foo_rev2" both give
  // "foo". A name that is nothing but an ending falls back to "gbr".
  return genericLayer(fileName, stem.replace(REVISION_ENDING, '').trim() || 'gbr');
}

/** Tells fabrication data from the reports and logs that travel with it, whatever the file is called. */
export function isCAMText(text: string): boolean {
  if (hasGerberParameters(text)) return mayBeGerber(text);
  const head = text.slice(0, HEAD_LENGTH);
  const plotsWithoutParameters = /[XY][+-]?\d+D0?[123]\*/.test(head);
  // A report may mention drill words too, so a line with coordinates is also required. It is
  // sought in the whole text, as it may follow a long header.
  return (
    plotsWithoutParameters || isNetlistText(head) || (isDrillText(head) && /^([GNT]\d+)*[XY] ?[+-]?[\d.]/m.test(text))
  );
}
