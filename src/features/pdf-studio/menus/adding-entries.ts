import type { Point } from '#core/geometry';
import type { MenuEntry } from '#ui/menu';
import { centredOn } from '../annotations/geometry';
import { addAnn } from '../annotations/store';
import { type Ann, DEFAULT_CALLOUT, DEFAULT_REVISION_TAG } from '../annotations/types';
import { CRIMSON } from '../tools/catalog';
import { styleFields } from '../tools/state';

const MARK_SIZE = 22;
const STAMP_HEIGHT = 36;

/** Each entry takes up a tool, or puts a ready-made markup at the point that was clicked. */
export function addingEntries(at: Point): MenuEntry[] {
  const { x, y } = at;
  const pen = { color: styleFields.color, size: 2 };
  const adding = (ann: Ann) => () => addAnn(ann);
  const cloud = adding({ t: 'cloud', x, y, w: 120, h: 60, revText: DEFAULT_REVISION_TAG, ...pen });
  const leader = adding({ t: 'leader', x1: x, y1: y, x2: x + 70, y2: y - 40, text: DEFAULT_CALLOUT, ...pen });
  const mark = (t: 'checkmk' | 'crossmk', color: string) =>
    adding({ t, ...centredOn(at, MARK_SIZE, MARK_SIZE), color, size: 3 });
  const stamp = (text: string, w: number, fs: number, color: string) =>
    adding({ t: 'stamp', x, y, w, h: STAMP_HEIGHT, fs, text, color });
  return [
    { h: 'Add Markup or Note' },
    { l: 'Note (PDF Comment)', ic: 'note', a: ['tool', 'cnote'] },
    { l: 'Text Box', ic: 'text', a: ['tool', 'text'] },
    { l: 'Revision Cloud (Δ Rev)', ic: 'revCloud', a: cloud },
    { l: 'Leader Callout Arrow', ic: 'leader', a: leader },
    { l: 'Box / Rectangle', ic: 'box', a: ['tool', 'rect'] },
    { l: 'Circle / Ellipse', ic: 'circle', a: ['tool', 'circle'] },
    { l: 'Polygon / Polyline', ic: 'polygon', a: ['tool', 'poly'] },
    { l: 'Arrow', ic: 'arrow', a: ['tool', 'arrow'] },
    { l: 'Checkmark Tick (✓)', ic: 'check', a: mark('checkmk', '#059669') },
    { l: 'Cross Mark (✗)', ic: 'x', a: mark('crossmk', CRIMSON) },
    { l: 'Pen', ic: 'pen', a: ['tool', 'draw'] },
    { l: 'Pin Marker Badge', ic: 'pin', a: ['tool', 'pin'] },
    { l: 'Eraser', ic: 'eraser', a: ['tool', 'eraser'] },
    { l: 'Redact Box', ic: 'redact', a: ['tool', 'redact'] },
    '-',
    { h: 'Engineering Stamps' },
    { l: 'Stamp: APPROVED', ic: 'stampApp', a: stamp('APPROVED', 150, 18, '#0b8a3d') },
    { l: 'Stamp: REJECTED', ic: 'stampRej', a: stamp('REJECTED', 150, 18, '#d62d2d') },
    { l: 'Stamp: REVISED', ic: 'stampRev', a: stamp('REVISED & RESUBMIT', 180, 15, '#b57a00') },
    { l: 'Stamp: FOR REVIEW', ic: 'stampSha', a: stamp('FOR REVIEW ONLY', 165, 15, '#1a3cff') },
    '-',
  ];
}
