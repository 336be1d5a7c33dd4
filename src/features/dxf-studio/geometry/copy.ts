import { cloneEntity, type DXFEntity, type EntityStyle, syncEntityRenderGeometry } from '#engines/dxf';

/** What a new record needs besides its type and geometry. */
export interface NewEntityProps extends EntityStyle {
  _id: string;
}

const ID_PREFIX = 'ent_';
const ID_DIGITS = 5;
const ID_RANGE = 36 ** ID_DIGITS;

/** Counted on from a random start: random endings alone would collide among the thousands of copies of an array. */
let serial: number | undefined;

export function newEntityId(): string {
  serial = ((serial ?? Math.floor(Math.random() * ID_RANGE)) + 1) % ID_RANGE;
  return `${ID_PREFIX}${Date.now()}_${serial.toString(36).padStart(ID_DIGITS, '0')}`;
}

/** An independent record with an id of its own. */
export function copyEntity<Entity extends DXFEntity>(entity: Entity): Entity {
  const copy = cloneEntity(entity);
  copy._id = newEntityId();
  return syncEntityRenderGeometry(copy);
}

export const colorOf = ({ color = null, trueColor = null, customHex = null }: EntityStyle) => ({
  color,
  trueColor,
  customHex,
});

export const styleOf = (source: EntityStyle): EntityStyle => ({
  layer: source.layer || '0',
  ...colorOf(source),
  linetype: source.linetype ?? 'BYLAYER',
  lineweight: source.lineweight ?? -1,
  linetypeScale: source.linetypeScale,
  transparency: source.transparency,
});

/** For a new record that lies in the plane of `source`, and is as thick. */
export const heightsOf = ({ elevation, thickness }: DXFEntity) => ({ elevation, thickness });

/** For a new record that is to look like `source`. */
export const propsLike = (source: EntityStyle): NewEntityProps => ({
  _id: newEntityId(),
  ...styleOf(source),
  ...(source.invisible && { invisible: true }),
});
