/*
 * Runs the dialog that composes a feature control frame and puts it on the page as an image
 * annotation. fieldsOf turns a stored description into editable strings, the controls write into
 * that one object, and specOf turns it back into a description with blanks filled in. Preview and
 * placing both go through specOf, so they draw from the same values. The description is stored
 * with the image as gdtSpec, from which the builder can open it again.
 */
import { html, type TemplateResult } from 'lit-html';
import { parseDecimal } from '#core/numbers';
import { GDT_SYMBOLS } from '#engines/measure';
import { colorField, numeralField, type Option, selectField, textField } from '#ui/controls';
import { addAnn, updateAnn } from '../../annotations/store';
import type { GdtSpec, ImageAnn } from '../../annotations/types';
import { st } from '../../document/status';
import { DEFAULT_INK } from '../drawing';
import { cancelOrConfirm, openInsertModal, previewStage } from '../insert-modal';
import { prepareToInsert } from '../placing';
import { DEFAULT_FRAME_FONT_SIZE, frameDrawing } from './paint';
import './builder.css';

const FRAME_AT = { x: 90, y: 140 };

/**
 * Gives a new frame its starting values, fills fields that a stored description lacks, and
 * supplies the tolerance when that is left blank.
 */
const NEW_FRAME: Required<GdtSpec> = {
  symbol: '⌖',
  diaPrefix: '⌀',
  tolerance: '0.05',
  modifier: 'Ⓜ',
  datumA: 'A',
  datumB: 'B',
  datumC: 'C',
  fontSize: DEFAULT_FRAME_FONT_SIZE,
  color: DEFAULT_INK,
};
/** A description that names no datum has none, while its other fields have defaults. */
const NO_DATUMS = { datumA: '', datumB: '', datumC: '' };

/**
 * The empty value is a real choice and must not be treated as missing; fieldsOf keeps a stored ''
 * because the given fields are spread last.
 */
const PREFIXES: Option<string>[] = [
  { value: '⌀', label: '⌀ (Cylindrical / Diameter)' },
  { value: '', label: 'None (Linear / Planar)' },
  { value: 'S⌀', label: 'S⌀ (Spherical Diameter)' },
];

const MODIFIERS: Option<string>[] = [
  { value: 'Ⓜ', label: 'Ⓜ Maximum Material (MMC)' },
  { value: 'Ⓛ', label: 'Ⓛ Least Material (LMC)' },
  { value: 'Ⓢ', label: 'Ⓢ Regardless of Feature Size' },
  { value: '', label: 'None' },
];

/** As they are typed. */
type Fields = Record<keyof GdtSpec, string>;

function fieldsOf(given?: GdtSpec): Fields {
  // Later spreads win: { tolerance: '0.1', datumA: 'D' } keeps its two values, gets empty datumB
  // and datumC from NO_DATUMS, and the symbol ⌖ and size 15 from NEW_FRAME.
  const spec = given ? { ...NEW_FRAME, ...NO_DATUMS, ...given } : NEW_FRAME;
  return { ...spec, fontSize: String(spec.fontSize) };
}

/**
 * A blank tolerance becomes 0.05, while blank datums stay blank, since a frame may have none. A
 * size that is missing or 0 becomes 15.
 */
const specOf = (fields: Fields): GdtSpec => ({
  ...fields,
  tolerance: fields.tolerance.trim() || NEW_FRAME.tolerance,
  datumA: fields.datumA.trim(),
  datumB: fields.datumB.trim(),
  datumC: fields.datumC.trim(),
  fontSize: parseDecimal(fields.fontSize) || DEFAULT_FRAME_FONT_SIZE,
});

async function placeFrame(gdtSpec: GdtSpec, existing?: ImageAnn | null): Promise<void> {
  if (!(await prepareToInsert())) return;
  // Measured after the wait, so that fonts which arrive during it count in w and h.
  const { w, h } = frameDrawing(gdtSpec);
  const frame = { w, h, gdtSpec, color: gdtSpec.color };
  if (existing) {
    // Position and layer are not among the fields, so an edited frame keeps both.
    updateAnn(existing, frame, 'Update GD&T frame');
    st('Updated GD&T Feature Control Frame on PDF page.');
  } else {
    addAnn({ t: 'image', ...FRAME_AT, ...frame, layer: 'Mechanical' });
    st('Placed ASME Y14.5 GD&T Feature Control Frame on PDF page — double-click anytime to edit!');
  }
}

function builderView(fields: Fields): TemplateResult {
  // Ties a control to one field by name: it shows fields[name] and writes back to the same key.
  const bound = (name: keyof Fields, id: string, label: string) => ({
    id,
    label,
    continuous: true,
    value: fields[name],
    onChange: (value: string) => Object.assign(fields, { [name]: value }),
  });
  const characteristics = GDT_SYMBOLS.map(({ symbol, name }) => ({ value: symbol, label: name }));
  return html`
    <h3>1. Characteristic & Tolerance Zone</h3>
    <div class="form-grid gdt-zone">
      ${selectField<string>({ ...bound('symbol', 'gdt-sym', 'Geometric Symbol'), options: characteristics })}
      ${selectField({ ...bound('diaPrefix', 'gdt-dia', 'Zone Prefix'), options: PREFIXES })}
      ${textField(bound('tolerance', 'gdt-tol', 'Tolerance Value'))}
      ${selectField({ ...bound('modifier', 'gdt-mod', 'Material Modifier'), options: MODIFIERS })}
    </div>
    <h3>2. Datum Reference Frame & Style</h3>
    <div class="form-grid gdt-datums">
      ${textField({ ...bound('datumA', 'gdt-da', 'Primary Datum'), placeholder: 'A' })}
      ${textField({ ...bound('datumB', 'gdt-db', 'Secondary Datum'), placeholder: 'B' })}
      ${textField({ ...bound('datumC', 'gdt-dc', 'Tertiary Datum'), placeholder: 'C' })}
      ${numeralField({ ...bound('fontSize', 'gdt-fs', 'Size (pt)'), min: 9, max: 48 })}
      ${colorField(bound('color', 'gdt-col', 'Colour'))}
    </div>
    ${previewStage('gdt-preview-stage', 'Live ASME Y14.5 / ISO 1101 Feature Control Frame Preview', frameDrawing(specOf(fields)))}
  `;
}

export function openGDTBuilder(existing?: ImageAnn | null): void {
  const fields = fieldsOf(existing?.gdtSpec);
  openInsertModal({
    id: 'qv-gdt-modal',
    icon: 'gdt',
    badge: 'GD&T FRAME',
    title: 'Geometric Dimensioning & Tolerancing Feature Control Frame',
    closeId: 'gdt-close-top',
    width: 820,
    // The live object can be handed out because openInsertModal compares JSON text, and the text
    // taken at opening does not change with fields.
    entry: () => fields,
    body: () => builderView(fields),
    footer: (modal) =>
      cancelOrConfirm(modal, {
        cancelId: 'gdt-cancel-btn',
        id: 'gdt-insert-btn',
        label: existing ? '✓ Update GD&T Frame' : '✓ Place GD&T Frame on PDF',
        work: () => placeFrame(specOf(fields), existing),
      }),
  });
}
