import type { Context2D } from '#core/context-2d';
import { isEmptyBox, padBox } from '#core/geometry';
import type { DXFParser } from '#engines/dxf';
import { copyDrawing, copyForDisplay } from '../document/drawing-copy';
import { is3DViewActive, shownViewMode, slotProjection } from '../view/viewport';
import { type Appearance, appearanceOf, changedArea, entitiesNear, LETTERING_REACH } from './changed-area';
import { COSTLY, isSameSubject, Picture, type Subject } from './picture';
import { paintActiveDrawing, paintScene } from './scene';

/** The picture of the drawings. After an edit of a costly one in the plan view, only the changed area is painted. */
export class ScenePicture {
  private readonly picture = new Picture();
  private painted?: { view: Subject; content: Subject; appearance: Appearance };

  /** `view` lists the settings that the picture depends on; `content` differs whenever the drawings may. */
  show(ctx: Context2D, drawing: DXFParser, view: Subject, content: Subject, isHurried: boolean): boolean {
    if (isHurried) this.patch(drawing, view, content);
    return this.picture.show(ctx, [...view, ...content], isHurried, (own) => {
      const cost = paintScene(own);
      const isWorthPatching = cost > COSTLY && shownViewMode() === 'single' && !is3DViewActive();
      this.painted = isWorthPatching ? { view, content, appearance: appearanceOf(copyDrawing(drawing)) } : undefined;
      return cost;
    });
  }

  private patch(drawing: DXFParser, view: Subject, content: Subject): void {
    const { painted, picture } = this;
    if (
      !painted ||
      !picture.isInPlace() ||
      !isSameSubject(painted.view, view) ||
      isSameSubject(painted.content, content)
    )
      return;
    const appearance = appearanceOf(copyForDisplay(drawing));
    const { ground } = slotProjection();
    const area = changedArea(painted.appearance, appearance, ground);
    if (!area) return;
    if (!isEmptyBox(area)) {
      // The neighbours may have lettering in the patch that is larger than their boxes.
      const surroundings = padBox(area, LETTERING_REACH);
      picture.paintOver(area, (own) => paintActiveDrawing(own, surroundings, entitiesNear(drawing, area, ground)));
    }
    picture.standFor([...view, ...content]);
    this.painted = { view, content, appearance };
  }
}
