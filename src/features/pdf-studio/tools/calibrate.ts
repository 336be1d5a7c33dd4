/*
 * Sets the scale of a drawing from a line of known length. The drag draws the line and hands it to
 * `calibrate` at its end, which asks for the real length and stores points per inch in the
 * document.
 */
import { distance } from '#core/geometry';
import { fixed, MILS_PER_INCH, MM_PER_INCH, POINTS_PER_INCH, roundTo } from '#core/numbers';
import { dialog } from '#ui/dialog/dialog';
import { setUnitSystem } from '#ui/unit-system';
import { endOf, startOf } from '../annotations/geometry';
import { inMils, inMm } from '../annotations/labels';
import { measureScale } from '../annotations/scale';
import { refresh } from '../annotations/store';
import type { AnnOf } from '../annotations/types';
import { pushAnnState } from '../document/history';
import { currentDocument } from '../document/state';
import { st } from '../document/status';
import { MEASURE_COLOURS } from '../paint/measurements';
import type { ToolHandler } from './handler';
import { dragShape, endingAt, MIN_EXTENT, segmentAt } from './shapes';
import { setTool } from './switching';

/**
 * How many of each unit make an inch; dividing by it turns the answer into inches.
 */
const PER_INCH = { mm: MM_PER_INCH, mils: MILS_PER_INCH, in: 1 };

function askForRealLength(length: number) {
  const scale = measureScale();
  // A very short line can round to 0, which is no usable suggestion, so 100 mils or 25.4 mm is
  // offered instead.
  const estimate = scale.english ? roundTo(inMils(length, scale), 1) || 100 : roundTo(inMm(length, scale), 2) || 25.4;
  return dialog(
    'Calibrate PDF Drawing Scale',
    [
      { type: 'note', text: `Reference segment measured ${fixed(length, 2)} PDF points.` },
      {
        id: 'dist',
        type: 'number',
        label: 'Known Real-World Distance',
        value: estimate,
        min: 0.0001,
        step: 0.01,
        required: true,
      },
      {
        id: 'unit',
        type: 'select',
        label: 'Measurement Unit',
        value: scale.english ? 'mils' : 'mm',
        options: [
          { label: 'Millimeters (mm — IPC Metric)', value: 'mm' },
          { label: 'Mils / Thou (mil — IPC English)', value: 'mils' },
          { label: 'Inches (in — IPC English)', value: 'in' },
        ],
      },
      { id: 'reset', type: 'checkbox', label: 'Reset to Default 1:1 PDF Scale (72 pt/in)' },
    ],
    'Apply Scale',
  );
}

async function calibrate(line: AnnOf<'cal'>): Promise<void> {
  const length = distance(startOf(line), endOf(line));
  // A mere click leaves no length to reckon with, so nothing is asked and the tool stays active.
  if (length <= MIN_EXTENT) return;
  // Held across the dialog, so the scale goes to the document in which the line was drawn.
  const document = currentDocument();
  const answer = await askForRealLength(length);
  setTool('select');
  // Recorded before the scale changes, so that undo finds the old one. A cancelled dialog records
  // nothing.
  if (answer?.reset || (answer && answer.dist > 0)) pushAnnState('Calibrate scale', document);
  // The reset wins over any distance entered beside it.
  if (answer?.reset) {
    document.calPtsPerInch = POINTS_PER_INCH;
    st('Reset PDF measurement scale to 1:1 (72 pt/in).');
  } else if (answer && answer.dist > 0) {
    // A line of 144 points said to be 50.8 mm is 2 inches long, which gives 72 points per inch.
    document.calPtsPerInch = length / (answer.dist / PER_INCH[answer.unit]);
    setUnitSystem(answer.unit === 'mm' ? 'metric' : 'english', true);
    st(`Calibrated PDF scale: ${answer.dist} ${answer.unit} (${fixed(document.calPtsPerInch, 2)} pt/in)`);
  }
  refresh();
}

export const calibrateTool: ToolHandler = {
  press: ({ at }) =>
    dragShape<AnnOf<'cal'>>({ t: 'cal', ...segmentAt(at), color: MEASURE_COLOURS.cal, size: 1.5 }, endingAt, calibrate),
};
