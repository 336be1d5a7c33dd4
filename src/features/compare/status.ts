import { createStatusLine } from '#ui/status-bar';

export const compareStatusLine = createStatusLine('st', 'Open Rev A and Rev B to compare them.');

export const setCompareStatus = (text: string): void => compareStatusLine.set(text);
