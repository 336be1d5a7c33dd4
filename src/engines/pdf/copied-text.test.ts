import { expect, test } from 'vitest';
import { withoutCopies } from './copied-text';

const text = (str: string, x: number, y: number) => ({ str, transform: [8, 0, 0, 8, x, y], width: 20, height: 8 });

test('a text that is set again to look bold reads once, and its neighbours with the same value stay', () => {
  const mark = { type: 'beginMarkedContent' };
  const bold = [text('6.35', 100.25, 500), text('+0.05', 140.25, 500), text('6.35', 100.25, 492)];
  const page = [
    text('6.35', 100, 500),
    bold[0],
    mark,
    text('+0.05', 140, 500),
    bold[1],
    text('6.35', 100, 492),
    bold[2],
  ];
  expect(withoutCopies(page)).toEqual([bold[0], mark, bold[1], bold[2]]);
});
