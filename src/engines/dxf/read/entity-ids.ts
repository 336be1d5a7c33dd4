import type { DXFEntity } from '../model/entities';

const PREFIX = 'dxf_ent_';
const ZERO = 48;
const NINE = 57;

/** Adds one to the number that `characters` end in. */
function countUp(characters: number[]): void {
  let place = characters.length - 1;
  while (characters[place] === NINE) characters[place--] = ZERO;
  if (place >= PREFIX.length) characters[place]++;
  else characters.splice(PREFIX.length, 0, ZERO + 1);
}

/** Gives the ids `dxf_ent_1` and up. Putting each together from prefix and number would leave four times their size in garbage. */
export function numberEntities(entities: readonly DXFEntity[]): void {
  const characters = Array.from(PREFIX, (character) => character.charCodeAt(0));
  for (const entity of entities) {
    countUp(characters);
    entity._id = String.fromCharCode(...characters);
  }
}
