import { expect, test } from 'vitest';
import type { Ann } from '../annotations/types';
import { historyOf, pushAnnState, pushVersion, stepBack, stepForward } from './history';
import { countPending, createDocument, type StudioDocument } from './state';

const BOX: Ann = { t: 'rect', x: 1, y: 2, w: 3, h: 4 };
const MIB = 1024 * 1024;

const version = (size = 1): Uint8Array => new Uint8Array(size);
const opened = (size?: number): StudioDocument => createDocument({ bytes: version(size) });

function drawBox(document: StudioDocument): void {
  pushAnnState('Add rect', document);
  document.ann = { 0: [...(document.ann[0] ?? []), BOX] };
}

test('redo retraces undo, so a markup comes back on the pages it was drawn on', () => {
  const document = opened();
  const afterDelete = version();
  pushVersion(document, afterDelete, 'pages');
  drawBox(document);

  expect([stepBack(document)?.kind, stepBack(document)?.kind, stepBack(document)]).toEqual([
    'records',
    'pages',
    undefined,
  ]);
  expect([stepForward(document)?.kind, stepForward(document)?.kind]).toEqual(['pages', 'records']);
  expect(document.bytes).toBe(afterDelete);
  expect(document.ann).toEqual({ 0: [BOX] });
});

test('markups without undo steps survive a comment step, and return with the pages they belong to', () => {
  const document = opened();
  pushVersion(document, version(), 'pages');
  document.ann = { 0: [BOX] };
  pushVersion(document, version(), 'comments');

  stepBack(document);
  expect(countPending(document)).toBe(1);
  stepBack(document);
  expect(countPending(document)).toBe(0);
  stepForward(document);
  expect(countPending(document)).toBe(1);
});

test('new work ends redo, which could only have replaced it', () => {
  const document = opened();
  pushVersion(document, version(), 'pages');
  stepBack(document);
  drawBox(document);

  expect(stepForward(document)).toBeUndefined();
  expect(countPending(document)).toBe(1);
});

test.each([
  { size: 1, kept: 4 },
  { size: 10 * MIB, kept: 2 },
  { size: 30 * MIB, kept: 1 },
])('five versions of $size bytes leave $kept to go back to', ({ size, kept }) => {
  const document = opened(size);
  for (let i = 0; i < 5; i++) pushVersion(document, version(size), 'pages');
  expect(historyOf(document).hist).toHaveLength(kept);
});

test('sixteen markups leave fifteen steps', () => {
  const document = opened();
  for (let i = 0; i < 16; i++) drawBox(document);
  while (stepBack(document));
  expect(countPending(document)).toBe(1);
});
