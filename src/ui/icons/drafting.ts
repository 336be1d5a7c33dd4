/** The CAD and PCB icons, drawn to match the common ones. */

const ring = (x: number, y: number, r: number): string =>
  `M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0`;

/**
 * A square with sides of 3 around (x, y). Nothing is filled, so a line that ran on to the middle
 * would show inside it; the icons therefore end their lines at the edge. In `arc`, the square at
 * (4, 19) reaches up to 17.5, which is where the curve starts.
 */
const node = (x: number, y: number): string => `M${x - 1.5} ${y - 1.5}h3v3h-3z`;

/**
 * The closing `z` draws the cut corner, from (20, 8) back to (14, 2).
 */
const SHEET = 'M14 2H6a2 2 0 0 0-2 2v16a2 2 0 0 0 2 2h12a2 2 0 0 0 2-2V8z';
/**
 * A rounded square from 3 to 21 both ways. What is drawn inside has to meet those edges: `dockLD`
 * goes from the left edge at 3 across to 11, then down 9 from 12 to the bottom at 21.
 */
const WINDOW = 'M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z';

/**
 * Each value is the data of a single path, so the pieces joined in it must start with an absolute
 * `M`, or they would shift with whatever precedes them. Strokes that are .01 long, as in `rad3`,
 * show as dots only because the icon's line caps are round.
 */
export const DRAFTING_ICONS = {
  angle: 'M21 20H3L15 4M12 20a9 9 0 0 0-3.6-7.2',
  arc: `M4 17.5A14 14 0 0 1 17.5 4${node(4, 19)}${node(19, 4)}`,
  area: 'M3 20V8l8-5 10 5v12zM3 15l11-10.5M6 20L18.5 7M13 20l8-8',
  arrayPolar: `${ring(12, 4, 2)}${ring(19.5, 9.5, 2)}${ring(17, 18.5, 2)}${ring(7, 18.5, 2)}${ring(4.5, 9.5, 2)}M12 12h.01`,
  arrayRect: 'M3 5h4v4H3zM10 5h4v4h-4zM17 5h4v4h-4zM3 15h4v4H3zM10 15h4v4h-4zM17 15h4v4h-4z',
  breakLine: 'M2 12h7M15 12h7M10.5 7l-3 10M16.5 7l-3 10',
  chamfer: 'M4 21V11l7-7h10M4 7V4h3',
  clearance: 'M3 4h18M3 20h18M12 7v10M9.5 9.5L12 7l2.5 2.5M9.5 14.5L12 17l2.5-2.5',
  dim: 'M3 6v14M21 6v14M3 11h18M6 8.5L3 11l3 2.5M18 8.5l3 2.5-3 2.5',
  dimAng: 'M21 20H3L13 3M16 20a13 13 0 0 0-6.4-11.2M10 12l-.4-3.2 3.2-.3',
  dimDia: `${ring(12, 12, 9)}M6 18L18 6M14 6.5L18 6l-.5 4M10 17.5L6 18l.5-4`,
  dimRad: `${ring(12, 12, 9)}M12 12l6-6M14 6.5L18 6l-.5 4`,
  dist: 'M2 18l4 4M18 2l4 4M5 19L19 5M5 15v4h4M15 5h4v4',
  dockLD: `${WINDOW}M3 12h8v9`,
  dockLU: `${WINDOW}M3 12h8V3`,
  dockRD: `${WINDOW}M21 12h-8v9`,
  dockRU: `${WINDOW}M21 12h-8V3`,
  ellipse: 'M2 12a10 6.5 0 1 0 20 0a10 6.5 0 1 0-20 0',
  extend: 'M21 3v18M2 12h7M12 12h5M14.5 9l3 3-3 3',
  faiBalloon: `${ring(14.5, 9.5, 7)}M9.5 14.5L3 21M13 8l2-1.5V13`,
  fiducial: `${ring(12, 12, 7)}${ring(12, 12, 2)}M12 2v5M12 17v5M2 12h5M17 12h5`,
  fillet: 'M4 21v-7A10 10 0 0 1 14 4h7M4 7V4h3',
  gdt: `M2 6h20v12H2zM14 6v12${ring(8, 12, 2.2)}M8 8.5v7M4.5 12h7M17 12h2`,
  hatch: `${WINDOW}M3 10l7-7M3 17L17 3M7 21L21 7M14 21l7-7`,
  join: `M2 18l8.5-5M13.5 11L22 6${node(12, 12)}`,
  leader: 'M3 21l8-13h10M3.5 16L3 21l4.5-2.5M14 4h7',
  line: `M5.5 18.5l13-13${node(4, 20)}${node(20, 4)}`,
  offset: 'M3 21V11a8 8 0 0 1 8-8h10M9 21v-8a4 4 0 0 1 4-4h8',
  openA: `${SHEET}M8.5 18L12 9l3.5 9M9.7 15h4.6`,
  openB: `${SHEET}M9 9v9h4a2.4 2.4 0 0 0 0-4.8H9h3.5a2.1 2.1 0 0 0 0-4.2z`,
  point: `${ring(12, 12, 2)}M12 4v4M12 16v4M4 12h4M16 12h4`,
  polyline: `M4 17.5L8.5 8.5M10.5 8.5l3.5 6M16 14.5l4-8${node(3.5, 19)}${node(9.5, 7)}${node(15, 16)}${node(20.5, 5)}`,
  rad3: `${ring(12, 13, 8)}${ring(12, 5, 1.4)}${ring(5, 17, 1.4)}${ring(19, 17, 1.4)}M12 13h.01`,
  redact: 'M3 4h18M3 20h12M3 9h18v6H3zM4 10.5h16M4 12h16M4 13.5h16',
  titleBlock: 'M2 4h20v16H2zM11 20v-7h11M11 16.5h11M17 13v7',
  xline: `M2 22l8.5-8.5M13.5 10.5L22 2${ring(12, 12, 2)}`,
};
