/*
 * Computes the impedance, delay, current limit and resistance of a circuit board trace from a
 * form, and shows them beside a layer stack. One Trace object, made at each opening, holds both
 * the numbers and the text as typed. The fields write into it, and the modal's body works out the
 * results from it each time it is drawn, so no result is stored.
 */
import { html, type TemplateResult } from 'lit-html';
import { fixed, parseDecimal } from '#core/numbers';
import { calcIPC2141Impedance, calcIPC2152Current } from '#engines/measure';
import { button, numeralField, selectField } from '#ui/controls';
import { openModal } from '#ui/modal';
import { draftSelect, optionsOf } from '../view/setting-fields';

/**
 * Copied into each new Trace and read again by numberEntry for its fallback, so it must stay
 * unchanged while the modal is in use.
 */
const DEFAULTS = {
  mode: 'microstrip',
  traceWidthMils: 6,
  traceThicknessOz: 1,
  dielectricHeightMils: 4.5,
  er: 4.2,
  tempRiseC: 20,
};

/**
 * Each key must also be a numeric key of DEFAULTS, as numberEntry uses one name for both. The
 * copper weight is absent because it is picked from a list.
 */
const NUMBER_FIELDS = {
  traceWidthMils: { label: 'Trace Width W (mils)', step: 0.5, min: 1, max: 250 },
  dielectricHeightMils: { label: 'Dielectric Height H (mils)', step: 0.5, min: 1, max: 200 },
  er: { label: 'Substrate Dielectric Constant (εr)', step: 0.1, min: 1, max: 12 },
  tempRiseC: { label: 'Max Temp Rise ΔT (°C)', step: 5, min: 5, max: 100 },
};

type NumberName = keyof typeof NUMBER_FIELDS;
/**
 * The typed texts start out empty; a field without one shows its default.
 */
type Trace = typeof DEFAULTS & { readonly typed: Partial<Record<NumberName, string>> };

/** Keeps what is typed, while an empty or zero field computes with its default. */
function numberEntry(trace: Trace, name: NumberName): TemplateResult {
  return numeralField({
    ...NUMBER_FIELDS[name],
    continuous: true,
    value: trace.typed[name] ?? String(DEFAULTS[name]),
    onChange(text) {
      // The text is kept beside the number, so that a half-typed entry such as "4." need not be
      // rebuilt from its parsed value while the user is still typing.
      trace.typed[name] = text;
      // With || rather than ??, a result of 0 or NaN also gives way to the default: 0 typed for εr
      // stays in the field, but the results use 4.2.
      trace[name] = parseDecimal(text) || DEFAULTS[name];
    },
  });
}

function parameters(trace: Trace): TemplateResult {
  const mode = draftSelect(trace, 'mode', 'pcb-calc-mode', 'Transmission Mode', [
    ['microstrip', 'Surface Microstrip (Outer Layer)'],
    ['stripline', 'Symmetric Stripline (Inner Layer)'],
  ]);
  // The value must equal one of the option strings. A weight of 1 has to become "1.0", since "1"
  // would match none of them.
  const weight = selectField({
    label: 'Copper Weight (oz/ft²)',
    value: fixed(trace.traceThicknessOz, 1),
    options: optionsOf([
      ['0.5', '0.5 oz (0.68 mil / 17 µm)'],
      ['1.0', '1.0 oz (1.37 mil / 35 µm)'],
      ['2.0', '2.0 oz (2.74 mil / 70 µm)'],
      ['3.0', '3.0 oz (4.11 mil / 105 µm)'],
    ]),
    // Turns the option string back into a number, so "0.5" is stored as 0.5 for the calculations.
    onChange: (ounces) => Object.assign(trace, { traceThicknessOz: Number(ounces) }),
  });
  return html`<section class="card cam-section">
    <h3>Parameters (IPC English / Metric)</h3>
    <div class="form-grid cam-one-column">
      ${mode}${numberEntry(trace, 'traceWidthMils')}${weight}
      ${numberEntry(trace, 'dielectricHeightMils')}${numberEntry(trace, 'er')}${numberEntry(trace, 'tempRiseC')}
    </div>
  </section>`;
}

/**
 * Only the upper prepreg row follows the form. The other rows are fixed text and take no part in
 * the calculation.
 */
function stackup({ dielectricHeightMils, er }: Trace): TemplateResult {
  const layers = [
    ['L1 TOP COPPER', 'Signal / Microstrip'],
    ['PREPREG FR-4', `H=${fixed(dielectricHeightMils, 1)} mil · εr=${fixed(er, 2)}`],
    ['L2 GND PLANE', 'Solid Reference'],
    ['CORE FR-4 LAMINATE', '47.0 mil'],
    ['L3 PWR PLANE', '+24V / +5V Split'],
    ['PREPREG FR-4', '4.5 mil'],
    ['L4 BOTTOM COPPER', 'Signal / Return'],
  ];
  return html`<div class="cam-stackup">${layers.map(([name, detail]) => html`<div><b>${name}</b><span>${detail}</span></div>`)}</div>`;
}

function results(trace: Trace): TemplateResult {
  const { z0Ohms, delayPsPerIn } = calcIPC2141Impedance(trace);
  // The current calculation asks whether the trace is internal, which follows from the mode:
  // stripline gives true, microstrip false.
  const { maxCurrentAmps, resistanceMilliohms } = calcIPC2152Current({
    ...trace,
    isInternal: trace.mode === 'stripline',
  });
  // The temperature in the label is the number used, not the text typed, so an emptied field reads
  // ΔT=20°C here.
  const tiles = [
    ['Characteristic Impedance Z₀', `${z0Ohms} Ω`],
    ['Propagation Delay Tpd', `${delayPsPerIn} ps/in`],
    [`Max Current (ΔT=${trace.tempRiseC}°C)`, `${maxCurrentAmps} A`],
    ['DC Resistance / Inch', `${resistanceMilliohms} mΩ/in`],
  ];
  return html`<section class="card cam-section">
    <h3>Calculated IPC-2141 & IPC-2152 Results</h3>
    <div class="cam-tiles">${tiles.map(([name, value]) => html`<div class="card"><span class="muted">${name}</span><output class="selectable">${value}</output></div>`)}</div>
    ${stackup(trace)}
  </section>`;
}

export function openPCBStackupCalculator(): void {
  // A shallow copy is enough, as the defaults are plain values. The new typed object keeps one
  // opening's entries out of the next.
  const trace: Trace = { ...DEFAULTS, typed: {} };
  openModal({
    id: 'qv-pcb-calc-modal',
    icon: 'pcbCalc',
    badge: 'IPC-2141 / 2152',
    title: 'Impedance (Z₀) & Trace Current Calculator',
    width: 800,
    body: () => html`<div class="cam-calculator">${parameters(trace)}${results(trace)}</div>`,
    footer: (modal) => button({ label: 'Done', className: 'btn primary', command: modal.close }),
  });
}
