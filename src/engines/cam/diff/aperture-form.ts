/*
 * Describes an aperture as a form with sizes in inches and tells whether two such forms are alike.
 * formOf builds the form, writes it out as text in whole steps of the frame and has the frame's
 * keys turn that text into a number; the result is kept by frame and shape. sameForm works on the
 * forms themselves and measures their differences against a tolerance, which rounded text cannot
 * do beside a rounding boundary.
 */
import { distance, normalizeDegrees } from '#core/geometry';
import { scaling } from '#core/matrix';
import type { ApertureUse } from '../formats/gerber/types';
import { apertureShape, loadedShape, polygonSides, secondSize } from '../geometry/aperture-shape';
import { type Shape, type ShapePart, transformShape } from '../geometry/shape';
import { type Frame, isWithin } from './frame';
import type { ApertureForm } from './primitives';

interface KeyedForm {
  form: ApertureForm;
  /** Stands for the whole form in a feature's key. */
  word: number;
}

/** In file units; stands in for a size of zero. */
const NOMINAL_SIZE = 0.01;
const ROTATION_TOLERANCE_DEGREES = 0.5;

export const apertureWidth = ({ apertureDef, scale }: ApertureUse): number =>
  (apertureDef.params[0] || NOMINAL_SIZE) * scale;

/**
 * An aperture without a second size is taken to be as high as it is wide. macroParts is set for
 * macros alone, and keyText and sameForm tell a macro by its presence.
 */
function describe(use: ApertureUse, frame: Frame): ApertureForm {
  const { apertureDef, scale } = use;
  const height = secondSize(apertureDef);
  const toInches = scaling(frame.size(scale));
  return {
    shape: apertureDef.type,
    macroName: apertureDef.macroName ?? '',
    rotDeg: (use.rotDeg + apertureDef.rotDeg) % 360,
    mirror: use.mirror,
    wIn: frame.size(apertureWidth(use)),
    hIn: frame.size(height === undefined ? apertureWidth(use) : height * scale),
    holeIn: frame.size(apertureDef.holeDia * scale),
    vertices: polygonSides(apertureDef),
    ...(apertureDef.macroPrimitives && { macroParts: transformShape(apertureShape(apertureDef), toInches).parts }),
  };
}

/** A macro goes by its picture: writers number their macros afresh with every export. */
function keyText(form: ApertureForm, step: number): string {
  // With a step of 0.1, 0.149 and 0.151 become 1 and 2, so nearly equal forms can still get
  // different texts.
  const steps = (inches: number): number => Math.round(inches / step);
  const picture = form.macroParts?.map(({ exposure, radius, points }) => [
    exposure,
    steps(radius),
    points.map(({ x, y }) => [steps(x), steps(y)]),
  ]);
  const sizes = [form.wIn, form.hIn, form.holeIn].map(steps);
  const kind = picture ?? [form.shape, form.macroName, form.vertices];
  return JSON.stringify([kind, sizes, Math.round(form.rotDeg * 10), form.mirror]);
}

const formsByFrame = new WeakMap<Frame, Map<Shape, KeyedForm>>();

/** Worked out once for each use of an aperture in a comparison. */
export function formOf(use: ApertureUse, frame: Frame): KeyedForm {
  const forms = formsByFrame.get(frame) ?? new Map<Shape, KeyedForm>();
  const shape = loadedShape(use);
  let keyed = forms.get(shape);
  if (!keyed) {
    const form = describe(use, frame);
    keyed = { form, word: frame.keys.word(keyText(form, frame.step)) };
    // A new map is tied to its frame here, at the first miss, and the WeakMap lets it go together
    // with the frame.
    formsByFrame.set(frame, forms.set(shape, keyed));
  }
  return keyed;
}

/** From whichever corner each begins. */
function samePart(a: ShapePart, b: ShapePart, tolerance: number): boolean {
  const count = a.points.length;
  if (a.exposure !== b.exposure || b.points.length !== count || !isWithin(tolerance, a.radius - b.radius)) return false;
  // Tries every starting corner: if b begins two corners on in a square, shift 2 pairs corner 3 of
  // a with corner (3 + 2) % 4 = 1 of b. Both must run the same way round.
  return b.points.some((_, shift) =>
    a.points.every((point, index) => distance(point, b.points[(index + shift) % count]) <= tolerance),
  );
}

/** Without cut-outs the order of the parts is of no account: a footprint turned half round lists the same corners anew. */
function samePicture(a: ShapePart[], b: ShapePart[], tolerance: number): boolean {
  if (a.length !== b.length) return false;
  if (a.every((part, index) => samePart(part, b[index], tolerance))) return true;
  const covers = (these: ShapePart[], those: ShapePart[]): boolean =>
    these.every((part) => part.exposure && those.some((other) => samePart(part, other, tolerance)));
  // Checked both ways, since two like parts of a could match one part of b and leave another part
  // of b unmatched.
  return covers(a, b) && covers(b, a);
}

export function sameForm(a: ApertureForm, b: ApertureForm, tolerance: number): boolean {
  // The turn counts the short way round: 359.8° and 0.1° are 0.3° apart, not 359.7°.
  const turn = normalizeDegrees(a.rotDeg - b.rotDeg);
  const sameSizes = [a.wIn - b.wIn, a.hIn - b.hIn, a.holeIn - b.holeIn].every((change) => isWithin(tolerance, change));
  if (!sameSizes || a.mirror !== b.mirror || Math.min(turn, 360 - turn) > ROTATION_TOLERANCE_DEGREES) return false;
  if (a.macroParts && b.macroParts) return samePicture(a.macroParts, b.macroParts, tolerance);
  // A macro and a plain aperture differ even where they would look the same.
  return (
    !a.macroParts && !b.macroParts && a.shape === b.shape && a.macroName === b.macroName && a.vertices === b.vertices
  );
}
