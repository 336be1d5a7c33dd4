/*
 * Shows the vertices of a path as rows of editable X and Y fields in a windowed list. The list is
 * created on first use and then shared by later calls, each of which shows a new owner in it. A
 * row finds its vertex by index, and a typed number goes to `setVertex`.
 */
import { html, type TemplateResult } from 'lit-html';
import { lazy } from '#core/lazy';
import { fixed, parseDecimal } from '#core/numbers';
import type { Vertex } from '#engines/dxf';
import { numeralField } from '#ui/controls';
import { createWindowedList } from '#ui/windowed-list';
import { ownVertices, type VertexEntity } from '../../geometry/path-vertices';
import { setVertex, type VertexAxis } from './edits';

/** The same for every row; a row's index is that of its vertex. */
interface Owner {
  entity: VertexEntity;
  vertices: readonly Vertex[];
  disabled: boolean;
}

const ROW_HEIGHT_PX = 26;

function vertexRow({ entity, vertices, disabled }: Owner, index: number): TemplateResult {
  // `axis` is 0 or 1 and picks both the letter and the coordinate. Titles count vertices from 1,
  // the data attributes from 0.
  const field = (axis: VertexAxis): TemplateResult =>
    numeralField({
      title: `${'XY'[axis]} of vertex ${index + 1}`,
      data: { vertex: String(index), axis: String(axis) },
      step: 0.1,
      disabled,
      value: fixed(vertices[index]?.[axis] ?? 0, 2),
      // Text that does not parse as a number makes no edit.
      onChange(text) {
        const typed = parseDecimal(text);
        if (typed !== undefined) setVertex(entity, index, axis, typed);
      },
    });
  return html`<div class="dxf-vertex"><span class="muted">V${index + 1}</span>${field(0)}${field(1)}</div>`;
}

const list = lazy(() =>
  createWindowedList<Owner>({
    className: 'dxf-vertices',
    rowHeight: ROW_HEIGHT_PX,
    row: vertexRow,
    // The index alone would match row 0 of one entity with row 0 of the next; the id keeps them
    // apart.
    key: ({ entity }, index) => `${entity._id} ${index}`,
  }),
);

/** Only the rows in sight exist, however many vertices there are. */
export function vertexList(entity: VertexEntity, disabled: boolean): HTMLElement {
  const owner = { entity, vertices: ownVertices(entity), disabled };
  // The list needs one item per vertex, so the same owner object is repeated: 500 vertices give
  // 500 references to it.
  list().show(owner.vertices.map(() => owner));
  return list().element;
}
