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

/** As saving does it. */
function burnIn(document: StudioDocument, size?: number): void {
  pushVersion(document, version(size), 'drawing');
  document.ann = {};
}

const ACTIONS = {
  drawBox,
  deleteComment: (document: StudioDocument) => pushVersion(document, version(), 'comments'),
  turnPage: (document: StudioDocument) => pushVersion(document, version(), 'pages'),
};

test('undo takes the actions back in their order, each wholly, and redo retraces it', () => {
  const document = opened();
  const states = [{ ...document }];
  for (const action of ['drawBox', 'deleteComment', 'drawBox', 'drawBox', 'turnPage'] as const) {
    ACTIONS[action](document);
    states.push({ ...document });
  }
  for (const state of states.slice(0, -1).toReversed()) {
    stepBack(document);
    expect(document).toEqual(state);
    expect(document.bytes).toBe(state.bytes);
  }
  expect(stepBack(document)).toEqual([]);
  for (const { bytes, ann } of states.slice(1)) {
    stepForward(document);
    expect(document.bytes).toBe(bytes);
    expect(document.ann).toEqual(ann);
  }
});

test('a comment that was still being written while the user went on is taken back in its turn', () => {
  const document = opened(1);
  const left = () => [document.bytes?.length, countPending(document)];
  drawBox(document);
  const first = performance.now();
  drawBox(document);
  const second = performance.now();
  pushVersion(document, version(2), 'comments', first);
  pushVersion(document, version(3), 'comments', second);
  const seen = [left()];
  while (stepBack(document).length > 0) seen.push(left());
  expect(seen).toEqual([
    [3, 2],
    [2, 2],
    [2, 1],
    [1, 1],
    [1, 0],
  ]);
});

test('a save is no step: undo makes its markups editable along with the last action, and redo leaves them so', () => {
  const document = opened();
  drawBox(document);
  drawBox(document);
  const drawn = { ...document };
  burnIn(document);
  stepBack(document);
  expect(countPending(document)).toBe(1);
  stepForward(document);
  expect(document).toEqual(drawn);
  expect(stepForward(document)).toEqual([]);

  burnIn(document);
  const saved = { ...document };
  drawBox(document);
  const drawnOn = { ...document };
  stepBack(document);
  expect(document).toEqual(saved);
  stepBack(document);
  stepForward(document);
  expect(document).toEqual(drawn);
  stepForward(document);
  expect(document).toEqual(drawnOn);
  expect(document.bytes).toBe(drawnOn.bytes);
});

test('a save between two redos keeps the second', () => {
  const document = opened();
  drawBox(document);
  drawBox(document);
  const drawn = { ...document };
  stepBack(document);
  burnIn(document);
  stepForward(document);
  expect(document).toEqual(drawn);
  expect(document.bytes).toBe(drawn.bytes);
  stepBack(document);
  burnIn(document);
  stepBack(document);
  expect(countPending(document)).toBe(0);
  stepForward(document);
  stepForward(document);
  expect(document).toEqual(drawn);
});

test('new work ends redo, which could only have replaced it', () => {
  const document = opened();
  drawBox(document);
  stepBack(document);
  drawBox(document);

  expect(stepForward(document)).toEqual([]);
  expect(countPending(document)).toBe(1);
});

test.each([
  { count: 60, size: 1, kept: 50 },
  { count: 5, size: 10 * MIB, kept: 2 },
  { count: 5, size: 30 * MIB, kept: 1 },
])('$count versions of $size bytes leave $kept to go back to', ({ count, size, kept }) => {
  const document = opened(size);
  for (let i = 0; i < count; i++) pushVersion(document, version(size), 'pages');
  expect(historyOf(document).past).toHaveLength(kept);
});

test('markups drawn into the pages of a large file can still be had back after further changes', () => {
  const document = opened(13 * MIB);
  pushVersion(document, version(13 * MIB), 'pages');
  drawBox(document);
  burnIn(document, 13 * MIB);
  pushVersion(document, version(13 * MIB), 'pages');
  pushVersion(document, version(13 * MIB), 'pages');
  expect(countPending(document)).toBe(0);
  for (let i = 0; i < 3; i++) stepBack(document);
  expect(countPending(document)).toBe(0);
  stepForward(document);
  expect(countPending(document)).toBe(1);
});

test('a long history ends at the first step that is gone, and never leaps over it', () => {
  const document = opened();
  drawBox(document);
  burnIn(document);
  const { bytes } = document;
  for (let i = 0; i < 60; i++) drawBox(document);
  const counts = [];
  while (stepBack(document).length > 0) counts.push(countPending(document));
  expect(counts).toEqual(Array.from({ length: 50 }, (_, i) => 59 - i));
  expect(document.bytes).toBe(bytes);
});
