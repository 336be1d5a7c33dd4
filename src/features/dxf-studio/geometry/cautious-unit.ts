import { type DXFParser, mayBeInInches, type UnitKey } from '#engines/dxf';

/** The unit that tolerances are taken in. Where a drawing may be in inches, the smaller tolerance holds. */
export const cautiousUnit = (drawing: DXFParser): UnitKey => (mayBeInInches([drawing]) ? 'in' : drawing.unitName);
