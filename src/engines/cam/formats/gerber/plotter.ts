/*
 * Turns the scanned statements of a Gerber file into draws, flashes and regions. What earlier
 * statements set, such as position, mode, aperture and scale, goes into a command when it is made,
 * so later changes do not reach back. Draws inside a region only lengthen its contours, and the
 * region becomes one command when it closes. Commands gather in the image, while format, units,
 * apertures and notes go to the layer at once. `finish` must run after the last statement, since
 * it closes what is still open and hands commands and bounds to the layer.
 */
import { boxArea, boxOfPoints, type Point } from '#core/geometry';
import { parseDecimal } from '#core/numbers';
import { arcOf, CHORD_ERROR_INCHES, flattenArc, type Interpolation } from '../../geometry/arc';
import { orUnitSquare } from '../../geometry/bounds';
import { type CAMParseOptions, type CoordType, type ForcedFormat, forcedFormat, stateUnits } from '../parse-options';
import { defaultAperture, hasRectangularHole, parseAperture } from './apertures';
import { GerberImage } from './image';
import { changesPicture, parseFormatStatement, parseStepRepeat } from './parameters';
import type { StatementHandler, Words } from './statements';
import type { ApertureDef, GerberLayer } from './types';

const [DRAW, MOVE, FLASH] = [1, 2, 3];
const SUBSTITUTE_CODE = 10;
/** Older writers put several macros between one pair of percent signs. */
const NEXT_MACRO = /(?<=\*)(?=\s*AM)/;
/** Of the radius: more than rounded coordinates can explain. */
const MAX_RADIUS_MISFIT = 0.05;

/** The graphics state of a Gerber file, carried from statement to statement, and the layer it fills. */
export class Plotter implements StatementHandler {
  private readonly image = new GerberImage();
  private readonly forced: ForcedFormat;
  private x = 0;
  private y = 0;
  private operation = DRAW;
  private mode: Interpolation['mode'] = 'G01';
  private quadrant?: Interpolation['quadrant'];
  private aperture: number | null = null;
  /** Until a D-code is selected: a circle that is in no table. */
  private apertureDef = defaultAperture(SUBSTITUTE_CODE, 'IN');
  private readonly undefinedApertures: ApertureDef[] = [];
  private scale = 1;
  private rotDeg = 0;
  private mirror = 'N';
  /** The contours of the open region, the last one still growing. */
  private region?: Point[][];
  private commandsAtStop?: number;

  constructor(
    private readonly layer: GerberLayer,
    private readonly options: CAMParseOptions,
  ) {
    this.forced = forcedFormat(options);
  }

  parameters(block: string): void {
    // Each section goes along whole as the text of its macro. In `AMBIG*...*AMSMALL*...*` the cut
    // falls before AMSMALL, so neither macro takes in the other's primitives.
    for (const section of block.split(NEXT_MACRO)) {
      // Writers wrap long statements wherever the line is full.
      for (const piece of section.replace(/[\r\n]/g, '').split('*')) this.parameter(piece.trim(), section);
    }
  }

  words(words: Words): void {
    // Modes and aperture come before the operation, because a statement such as G02X1.0I1.0D01
    // draws with the mode that it sets itself.
    for (const gCode of words.gCodes) this.setMode(gCode);
    if (words.aperture) this.selectAperture(words.aperture);
    if (words.operation) this.operation = words.operation;
    // The last operation code holds on, so a bare `Y1.0` after a D01 draws again. A lone D03
    // flashes at the current point, and a statement with only G-codes or an aperture plots
    // nothing.
    if (words.operation || !Number.isNaN(words.x) || !Number.isNaN(words.y)) this.operate(words);
    // A G37 that shares its statement with a point closes the region after that point.
    if (this.region && words.gCodes.includes(37)) this.closeRegion();
  }

  unreadable(statement: string): void {
    this.layer.passedOver.add(statement);
  }

  /** Reading goes on, for some files are several plots joined together. */
  stop(): void {
    this.commandsAtStop = this.image.commands.length;
  }

  finish(): void {
    // Compared before the closings below, which can add commands of their own. The end mark counts
    // only when nothing was added after the last stop; without a stop the count is undefined and
    // equals no length.
    this.layer.hasEndMark = this.commandsAtStop === this.image.commands.length;
    // The region goes first, so that a step-and-repeat block still open repeats it too.
    this.closeRegion();
    this.image.closeBlock();
    this.layer.commands = this.image.commands;
    this.layer.bounds = orUnitSquare(this.image.bounds);
    const guessed = this.undefinedApertures.some(({ flashes, draws }) => flashes + draws > 0);
    if (guessed) this.layer.passedOver.add('aperture sizes not in the file');
  }

  private parameter(command: string, block: string): void {
    const value = command.slice(2).trim();
    switch (command.slice(0, 2)) {
      case 'FS':
        this.setFormat(command);
        break;
      case 'MO':
        if (/MM|IN/.test(value)) stateUnits(this.layer, value.includes('MM') ? 'MM' : 'IN', this.options);
        break;
      case 'AM':
        this.defineMacro(value.split(',')[0].trim(), block);
        break;
      case 'AD':
        this.defineAperture(command);
        break;
      case 'LP':
        this.layer.layerPolarity = value.includes('C') ? 'CLEAR' : 'DARK';
        break;
      case 'LR':
        this.rotDeg = parseDecimal(value) ?? this.rotDeg;
        break;
      case 'LS':
        this.scale = Math.max(0, parseDecimal(value) ?? 0) || this.scale;
        break;
      case 'LM':
        this.mirror = value.toUpperCase() || 'N';
        break;
      case 'SR':
        this.stepAndRepeat(command);
        break;
      default:
        if (changesPicture(command)) this.layer.passedOver.add(`%${command}`);
    }
  }

  private setMode(gCode: number): void {
    switch (gCode) {
      case 1:
        this.mode = 'G01';
        break;
      case 2:
        this.mode = 'G02';
        break;
      case 3:
        this.mode = 'G03';
        break;
      case 36:
        this.closeRegion();
        this.region = [[]];
        break;
      case 70:
      case 71:
        stateUnits(this.layer, gCode === 71 ? 'MM' : 'IN', this.options);
        break;
      case 74:
      case 75:
        this.quadrant = gCode === 74 ? 'SINGLE' : 'MULTI';
        break;
      case 90:
      case 91:
        this.setCoordType(gCode === 90 ? 'A' : 'I');
        break;
    }
  }

  private setCoordType(coordType: CoordType): void {
    // FS, G90 and G91 all come through here, so a coordinate type forced by the options outlasts
    // them.
    if (!this.forced.coordType) this.layer.format.coordType = coordType;
  }

  private setFormat(command: string): void {
    const stated = parseFormatStatement(command);
    if (!stated) return;
    const { format } = this.layer;
    this.layer.hasExplicitFormat = true;
    if (stated.zeroSuppression && !this.forced.zeroSuppression) format.zeroSuppression = stated.zeroSuppression;
    if (stated.coordType) this.setCoordType(stated.coordType);
    // Written into the existing object, since the scanner was handed that same one before reading
    // began; a new object would not reach it.
    if (!this.forced.digits) Object.assign(format, stated.digits);
  }

  private defineMacro(name: string, text: string): void {
    this.layer.macros.set(name, text).set(name.toUpperCase(), text);
  }

  private defineAperture(command: string): void {
    const definition = parseAperture(command, this.layer);
    if (!definition) return;
    if (hasRectangularHole(definition)) this.layer.passedOver.add(`the rectangular hole of %${command}`);
    this.layer.apertures.set(definition.code, definition);
    // An aperture defined again while selected takes effect at once, without another D-code;
    // commands already made keep the definition they had.
    if (definition.code === this.aperture) this.apertureDef = definition;
  }

  private selectAperture(code: number): void {
    const { apertures, units } = this.layer;
    this.aperture = code;
    const defined = apertures.get(code);
    this.apertureDef = defined ?? defaultAperture(code, units);
    if (defined) return;
    // Entered in the table, so that selecting the code again finds this same substitute with its
    // counts. A later definition takes its place there, but what was plotted with the substitute
    // still counts as guessed.
    apertures.set(code, this.apertureDef);
    this.undefinedApertures.push(this.apertureDef);
  }

  private stepAndRepeat(command: string): void {
    this.image.closeBlock();
    const repeat = parseStepRepeat(command);
    if (repeat) this.image.openBlock(repeat);
  }

  private operate(words: Words): void {
    const incremental = this.layer.format.coordType === 'I';
    // A left-out axis keeps its place. In incremental mode X500 after X500, at four decimals, goes
    // from 0.05 to 0.1.
    const x = Number.isNaN(words.x) ? this.x : words.x + (incremental ? this.x : 0);
    const y = Number.isNaN(words.y) ? this.y : words.y + (incremental ? this.y : 0);
    if (this.operation === DRAW) {
      if (this.region) this.extendContour(this.region[this.region.length - 1], x, y, words);
      else this.draw(x, y, words);
    } else if (this.operation === MOVE) {
      this.region?.push([{ x, y }]);
    } else if (this.operation === FLASH && !this.region) {
      this.flash(x, y);
    }
    // Set last, because draws, contours and the arc test start from the old point. A flash inside
    // a region plots nothing but still moves it.
    this.x = x;
    this.y = y;
  }

  /** Writers differ on what holds before a G74 or G75. Offsets that lead to no centre of the arc have lost their signs. */
  private quadrantTo(x2: number, y2: number, i: number, j: number): Interpolation['quadrant'] {
    if (this.quadrant) return this.quadrant;
    if (this.mode === 'G01' || i < 0 || j < 0) return 'MULTI';
    // From (1, 0) to (0, 1) with I1 the centre would be (2, 0), and the end lies about 2.24 from
    // it against a radius of 1. That misfit of 1.24 is over 0.05, so the offsets are taken as
    // unsigned.
    const radius = Math.hypot(i, j);
    const misfit = Math.abs(Math.hypot(x2 - this.x - i, y2 - this.y - j) - radius);
    return misfit > radius * MAX_RADIUS_MISFIT ? 'SINGLE' : 'MULTI';
  }

  private draw(x2: number, y2: number, { i, j }: Words): void {
    this.apertureDef.draws++;
    this.image.add({
      op: 'DRAW',
      mode: this.mode,
      quadrant: this.quadrantTo(x2, y2, i || 0, j || 0),
      aperture: this.aperture,
      apertureDef: this.apertureDef,
      polarity: this.layer.layerPolarity,
      scale: this.scale,
      rotDeg: this.rotDeg,
      mirror: this.mirror,
      x1: this.x,
      y1: this.y,
      x2,
      y2,
      i: i || 0,
      j: j || 0,
    });
  }

  private flash(x: number, y: number): void {
    const { aperture, apertureDef, scale, rotDeg, mirror } = this;
    const polarity = this.layer.layerPolarity;
    apertureDef.flashes++;
    this.image.add({ op: 'FLASH', aperture, apertureDef, polarity, scale, rotDeg, mirror, x, y });
  }

  private extendContour(contour: Point[], x2: number, y2: number, { i, j }: Words): void {
    const { mode, x: x1, y: y1 } = this;
    const quadrant = this.quadrantTo(x2, y2, i || 0, j || 0);
    if (contour.length === 0) contour.push({ x: x1, y: y1 });
    const arc = arcOf({ mode, quadrant, x1, y1, x2, y2, i: i || 0, j: j || 0 });
    // The chord error is stated in inches, the points in file units: in millimetres `toInches(1)`
    // is 1/25.4, which makes the tolerance 25.4 times the number.
    const points = arc ? flattenArc(arc, CHORD_ERROR_INCHES / this.layer.toInches(1)) : [{ x: x2, y: y2 }];
    this.image.countRegionPoints(points.length);
    for (const point of points) contour.push(point);
  }

  private closeRegion(): void {
    // Drops the empty contour that G36 opens before a move, lone moves, and shapes without area; a
    // region of nothing else adds no command.
    const contours = this.region?.filter((contour) => contour.length >= 3 && boxArea(boxOfPoints(contour)) > 0) ?? [];
    // Cleared even when nothing is kept, so that `finish` or a new G36 after a G37 does not add
    // the region twice.
    this.region = undefined;
    if (contours.length === 0) return;
    this.image.add({ op: 'REGION', polarity: this.layer.layerPolarity, points: contours[0], contours });
  }
}
