import type { Point } from '#core/geometry';
import type { ImageAnn } from '../annotations/types';
import { openEquationStudio } from './equation/studio';
import { openGDTBuilder } from './gdt/builder';
import { editTableAt } from './table/inline-editor';

/** Opens the editor of a picture that carries a description; a plain picture or a library block has none. */
export function editInsert(picture: ImageAnn, at: Point): void {
  if (picture.equation) openEquationStudio(picture);
  else if (picture.gdtSpec) openGDTBuilder(picture);
  else editTableAt(picture, at);
}
