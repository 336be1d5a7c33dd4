import { type Box, emptyBox, includeBox, type Point } from '#core/geometry';
import { commandBox, isRound, secondSize } from '../../geometry/aperture-shape';
import { includeSquare, shiftBox } from '../../geometry/bounds';
import type { GerberCommand } from './types';

export interface StepRepeat {
  columns: number;
  rows: number;
  stepX: number;
  stepY: number;
}

const CORRUPT_STREAM = 'Corrupt Gerber coordinate stream: exceeded maximum parser iterations.';

/** Far above any real panel, and below what would exhaust the page's memory. */
const MAX_COMMANDS = 3_000_000;
const MAX_REGION_POINTS = 10_000_000;

/** In file units: the least room that a draw or flash is given in the bounds. */
const NOMINAL_PEN = 0.01;
const NOMINAL_PAD = 0.02;

const isPlain = (command: GerberCommand): boolean =>
  command.op !== 'REGION' && isRound(command.apertureDef) && (command.op === 'FLASH' || command.mode === 'G01');

function includeCommand(bounds: Box, command: GerberCommand): void {
  // Most commands are round pads and straight tracks, which the margins below hold already.
  if (!isPlain(command)) includeBox(bounds, commandBox(command));
  if (command.op === 'REGION') return;
  const { apertureDef, scale } = command;
  const [width] = apertureDef.params;
  if (command.op === 'FLASH') {
    const longerSide = Math.max(width || NOMINAL_PAD, secondSize(apertureDef) || NOMINAL_PAD);
    includeSquare(bounds, command.x, command.y, (longerSide * scale) / 2);
  } else {
    const margin = ((width || NOMINAL_PEN) * scale) / 2;
    includeSquare(bounds, command.x1, command.y1, margin);
    includeSquare(bounds, command.x2, command.y2, margin);
  }
}

function shifted(command: GerberCommand, dx: number, dy: number): GerberCommand {
  switch (command.op) {
    case 'FLASH':
      return { ...command, x: command.x + dx, y: command.y + dy };
    case 'DRAW':
      return { ...command, x1: command.x1 + dx, y1: command.y1 + dy, x2: command.x2 + dx, y2: command.y2 + dy };
    case 'REGION': {
      const contours = command.contours.map((contour) => contour.map(({ x, y }): Point => ({ x: x + dx, y: y + dy })));
      return { ...command, points: contours[0], contours };
    }
  }
}

/** Collects a layer's commands and bounds, repeats step-and-repeat blocks, and refuses to grow without limit. */
export class GerberImage {
  readonly commands: GerberCommand[] = [];
  readonly bounds = emptyBox();
  private regionPoints = 0;
  private block?: StepRepeat & { firstCommand: number; pointsBefore: number; bounds: Box };

  add(command: GerberCommand): void {
    this.commands.push(command);
    includeCommand(this.block?.bounds ?? this.bounds, command);
  }

  /** Called as a region grows, since one short arc statement can stand for a thousand points. */
  countRegionPoints(count: number): void {
    this.regionPoints += count;
    if (this.regionPoints > MAX_REGION_POINTS) throw new Error(CORRUPT_STREAM);
  }

  openBlock(repeat: StepRepeat): void {
    this.block = { ...repeat, firstCommand: this.commands.length, pointsBefore: this.regionPoints, bounds: emptyBox() };
  }

  closeBlock(): void {
    if (!this.block) return;
    const { columns, rows, stepX, stepY, firstCommand, pointsBefore, bounds } = this.block;
    this.block = undefined;
    const held = this.commands.slice(firstCommand);
    if (held.length === 0) return;

    const places = columns * rows;
    if (firstCommand + places * held.length > MAX_COMMANDS) throw new Error(CORRUPT_STREAM);
    this.countRegionPoints((places - 1) * (this.regionPoints - pointsBefore));
    includeBox(this.bounds, bounds);
    for (let place = 1; place < places; place++) {
      const dx = (place % columns) * stepX;
      const dy = Math.floor(place / columns) * stepY;
      for (const command of held) this.commands.push(shifted(command, dx, dy));
      includeBox(this.bounds, shiftBox(bounds, dx, dy));
    }
  }
}
