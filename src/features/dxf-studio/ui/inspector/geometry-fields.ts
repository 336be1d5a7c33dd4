import { html, type TemplateResult } from 'lit-html';
import { distance } from '#core/geometry';
import { fixed, parseDecimal } from '#core/numbers';
import {
  DEFAULT_TEXT_HEIGHT,
  type DXFEntity,
  type EntityOf,
  type HatchEntity,
  type LineEntity,
  type PolylineEntity,
} from '#engines/dxf';
import { SECTION_PATTERN } from '#engines/dxf/geometry/hatch-pattern';
import { SOLID_PATTERN } from '#engines/dxf/model/format';
import { checkField, numeralField, selectField, textField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { translatedOptions } from '#ui/translated-options';
import { ownVertices } from '../../geometry/path-vertices';
import { endOf, signedHeading, startOf } from '../../geometry/points';
import { setText } from '../../tools/entity-edits';
import { including } from '../choices';
import { setClosed, setGeometryField, setHatchPattern } from './edits';
import { vertexList } from './vertex-list';

interface NumberFormat {
  decimals: number;
  step: number;
  /** A hint for the spinner only. */
  min?: number;
}

type NumberRow = [label: string, field: string, value: number | undefined, format?: NumberFormat];

const LENGTH: NumberFormat = { decimals: 3, step: 0.1 };
const RADIUS: NumberFormat = { ...LENGTH, min: 0.01 };
const AXIS: NumberFormat = { ...LENGTH, min: 0.1 };
const ANGLE: NumberFormat = { decimals: 1, step: 1 };
const ROTATION: NumberFormat = { decimals: 1, step: 5 };
const SCALE: NumberFormat = { decimals: 2, step: 0.1 };
const TEXT_HEIGHT: NumberFormat = { decimals: 2, step: 0.2, min: 0.2 };

/** A one-line field drops line breaks, so this sign stands for them. */
const LINE_BREAK_SIGN = '⏎';

const centreRows = ({ cx, cy }: { cx: number; cy: number }): NumberRow[] => [
  ['Center X', 'cx', cx],
  ['Center Y', 'cy', cy],
];

const positionRows = (name: string, x: number, y: number): NumberRow[] => [
  [`${name} X`, 'x', x],
  [`${name} Y`, 'y', y],
];

function numberRows(entity: DXFEntity): NumberRow[] {
  switch (entity.type) {
    case 'LINE':
      return [
        ['Start X (x1)', 'x1', entity.x1],
        ['Start Y (y1)', 'y1', entity.y1],
        ['End X (x2)', 'x2', entity.x2],
        ['End Y (y2)', 'y2', entity.y2],
      ];
    case 'CIRCLE':
      return [...centreRows(entity), ['Radius (R)', 'r', entity.r, RADIUS]];
    case 'ARC':
      return [
        ...centreRows(entity),
        ['Radius (R)', 'r', entity.r, RADIUS],
        ['Start Angle (°)', 'startAngle', entity.startAngle, ANGLE],
        ['End Angle (°)', 'endAngle', entity.endAngle, ANGLE],
      ];
    case 'ELLIPSE':
      return [...centreRows(entity), ['Major R (rx)', 'rx', entity.rx, AXIS], ['Minor R (ry)', 'ry', entity.ry, AXIS]];
    case 'TEXT':
      return [
        ...positionRows('Position', entity.x, entity.y),
        ['Text Height', 'height', entity.height || DEFAULT_TEXT_HEIGHT, TEXT_HEIGHT],
        ['Rotation (°)', 'rotation', entity.rotation, ROTATION],
      ];
    case 'DIMENSION':
      return positionRows('Position', entity.textX, entity.textY);
    case 'INSERT':
      return [
        ...positionRows('Insert', entity.x, entity.y),
        ['Scale X', 'scaleX', entity.scaleX, SCALE],
        ['Scale Y', 'scaleY', entity.scaleY, SCALE],
        ['Rotation (°)', 'rotation', entity.rotation, ROTATION],
      ];
    case 'POINT':
      return positionRows('Point', entity.x, entity.y);
    default:
      return [];
  }
}

const numberFields = (entity: DXFEntity, disabled: boolean): TemplateResult[] =>
  numberRows(entity).map(([label, field, value = 0, format = LENGTH]) =>
    numeralField({
      ...format,
      label: t(label),
      data: { field },
      disabled,
      value: fixed(value, format.decimals),
      onChange(text) {
        const typed = parseDecimal(text);
        if (typed !== undefined) setGeometryField(entity, field, typed);
      },
    }),
  );

const readout = (label: string, value: string): TemplateResult =>
  html`<div class="field"><span>${t(label)}</span><b class="selectable">${value}</b></div>`;

function lengthReadout(line: LineEntity, unit: string): TemplateResult {
  const [start, end] = [startOf(line), endOf(line)];
  return readout('Length', `${fixed(distance(start, end), 3)} ${unit} (${fixed(signedHeading(start, end), 2)}°)`);
}

const stringField = (entity: EntityOf<'TEXT' | 'DIMENSION'>, disabled: boolean): TemplateResult =>
  textField({
    label: t('Text String'),
    data: { field: 'text' },
    disabled,
    value: entity.text.replaceAll('\n', LINE_BREAK_SIGN),
    onChange: (text) => setText(entity, text.replaceAll(LINE_BREAK_SIGN, '\n')),
  });

const closedField = (polyline: PolylineEntity, disabled: boolean): TemplateResult =>
  checkField({
    id: 'dxf-poly-closed',
    label: t('Closed Loop'),
    disabled,
    value: polyline.closed === true,
    onChange: (closed) => setClosed(polyline, closed),
  });

function patternField(hatch: HatchEntity, disabled: boolean): TemplateResult {
  const value = hatch.patternName ?? '';
  const options = [
    ...translatedOptions([[SOLID_PATTERN, 'Solid']]),
    { value: SECTION_PATTERN, label: `${SECTION_PATTERN} ////` },
  ];
  return selectField({
    id: 'dxf-prop-pattern',
    label: t('Pattern'),
    disabled,
    value,
    options: including(options, value),
    onChange: (name) => setHatchPattern(hatch, name),
  });
}

export function geometryFields(entity: DXFEntity, unit: string, disabled: boolean): unknown[] {
  const numbers = numberFields(entity, disabled);
  switch (entity.type) {
    case 'LINE':
      return [...numbers, lengthReadout(entity, unit)];
    case 'CIRCLE':
      return [...numbers, readout('Diameter (⌀)', `${fixed(2 * entity.r, 3)} ${unit}`)];
    case 'TEXT':
    case 'DIMENSION':
      return [stringField(entity, disabled), ...numbers];
    case 'INSERT':
      return [readout('Block Name', entity.blockName), ...numbers];
    case 'LWPOLYLINE':
    case 'SPLINE':
    case 'HATCH':
    case 'SOLID':
      return [
        ...(entity.type === 'LWPOLYLINE' ? [closedField(entity, disabled)] : []),
        ...(entity.type === 'HATCH' ? [patternField(entity, disabled)] : []),
        readout('Vertices', `${ownVertices(entity).length} pts`),
        vertexList(entity, disabled),
      ];
    default:
      return numbers;
  }
}
