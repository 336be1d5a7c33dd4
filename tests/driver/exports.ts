import type { App } from './app';

/** A control to press, or a command to run in the page. */
type Step = string | (() => unknown);

/** The way to each file, by its name. */
export type Exports = Record<string, Step[]>;

export const OF_ANY_COMPARISON: Exports = {
  'comparison report': ['#rib-export-pdf'],
  picture: ['#rib-export-img'],
  'difference list': [() => window.ACT.saveCsv()],
  'text differences': ['#rib-text-diff', '#dOk'],
  checklist: ['#rib-export-csv'],
  'audit report': ['#rib-export-audit'],
  'QA package': ['#rib-export-qa-zip'],
  session: ['#rib-session-save'],
  'DXF drawing': ['#rib-export-dxf', 'button:has-text("Export Layered DXF")'],
  tally: [() => window.QV_MEASURE.tally.addItem(100, 100), () => window.showBOMAndMeasurementsModal(), '#qv-bom-csv'],
};

export async function takeSteps(app: App, steps: readonly Step[]): Promise<void> {
  for (const step of steps) await (typeof step === 'string' ? app.press(step) : app.page.evaluate(step));
}
