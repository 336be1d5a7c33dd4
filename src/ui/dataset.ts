/*
 * Writes a table of `data-*` attributes straight onto the element, because a lit template cannot
 * take attribute names from values.
 */
import { noChange } from 'lit-html';
import { Directive, directive, type ElementPart } from 'lit-html/directive.js';

export type DataAttributes = Readonly<Record<string, string>>;

class DatasetDirective extends Directive {
  render(_data?: DataAttributes): unknown {
    return noChange;
  }

  override update({ element }: ElementPart, [data = {}]: [DataAttributes?]): unknown {
    // A name missing from a later table keeps its attribute, and an unchanged value is not written
    // again.
    for (const [name, value] of Object.entries(data)) {
      if (element.getAttribute(`data-${name}`) !== value) element.setAttribute(`data-${name}`, value);
    }
    return noChange;
  }
}

/** Sets `data-*` attributes whose names come from a table: `<b ${dataset({ 'rib-tab': 'cam' })}>`. */
export const dataset = directive(DatasetDirective);
