import type { Point } from '#core/geometry';
import type { PathSink } from './outlines';

/** Red, green and blue from 0 to 1, as PDF operands. */
export type PdfColour = `${number} ${number} ${number}`;

const COPPER: PdfColour = '0.78 0.46 0.2';
const HEX_COLOUR = /^#?([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i;
/** PDF has no exponents, so far-off points are drawn nearer; they are off the page either way. */
const FARTHEST = 1e7;

const operand = (value: number): number =>
  Math.round(Math.max(-FARTHEST, Math.min(FARTHEST, value)) * 1000) / 1000 || 0;

export function pdfColour(hex: string): PdfColour {
  const channels = HEX_COLOUR.exec(hex)?.slice(1);
  if (!channels) return COPPER;
  const [red, green, blue] = channels.map((channel) => operand(Number.parseInt(channel, 16) / 255));
  return `${red} ${green} ${blue}`;
}

/**
 * A page's operators, written as text: far quicker than a library call for each of a million tracks. Colours and
 * widths are written only when they change.
 */
export class PdfContent implements PathSink {
  private readonly lines: string[] = [];
  private path = '';
  private fillColour?: PdfColour;
  private strokeColour?: PdfColour;
  private lineWidth?: number;

  moveTo(x: number, y: number): void {
    this.path += `${operand(x)} ${operand(y)} m `;
  }

  lineTo(x: number, y: number): void {
    this.path += `${operand(x)} ${operand(y)} l `;
  }

  bezierCurveTo(...coordinates: number[]): void {
    this.path += `${coordinates.map(operand).join(' ')} c `;
  }

  closePath(): void {
    this.path += 'h ';
  }

  /** Writes operators, after the path that has been traced so far. */
  write(operators: string): void {
    this.lines.push(this.path + operators);
    this.path = '';
  }

  /** Must come before the path is traced: PDF allows no change of state inside a path. */
  setFill(colour: PdfColour): void {
    if (colour !== this.fillColour) this.write(`${colour} rg`);
    this.fillColour = colour;
  }

  setStroke(colour: PdfColour, width: number): void {
    if (colour !== this.strokeColour) this.write(`${colour} RG`);
    if (width !== this.lineWidth) this.write(`${operand(width)} w`);
    this.strokeColour = colour;
    this.lineWidth = width;
  }

  /** Runs operators with the origin at a point; whatever they change is undone afterwards. */
  stamp({ x, y }: Point, operators: string): void {
    this.write(`q 1 0 0 1 ${operand(x)} ${operand(y)} cm ${operators} Q`);
  }

  text(): string {
    return this.lines.join('\n');
  }
}
