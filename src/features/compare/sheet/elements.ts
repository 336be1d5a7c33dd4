import { lazy } from '#core/lazy';
import { element } from '#ui/mount';

/** The viewport and its layers. They are drawn on by hand and only placed by the templates. */
interface SheetElements {
  vp: HTMLElement;
  /** Carries the pan and zoom. */
  stage: HTMLElement;
  /** Rev A under the curtain, and its visible part. */
  cvA: HTMLCanvasElement;
  lvA: HTMLCanvasElement;
  /** The sheet in the present view mode, in sheet pixels. It is never on screen itself. */
  cv: HTMLCanvasElement;
  /** The visible part of the sheet. */
  lv: HTMLCanvasElement;
  /** The same, drawn afresh at screen resolution. */
  hq: HTMLCanvasElement;
  /** What the overlay painters draw. */
  overlay: HTMLCanvasElement;
  /** Difference markers and ignore zones. */
  mk: HTMLCanvasElement;
  /** Covers the viewport, above the stage; for the loupe and the crosshair. */
  hud: HTMLCanvasElement;
}

const layer = (id: string, hidden = false): HTMLCanvasElement => element('canvas', { id, hidden, width: 0, height: 0 });

export const sheetElements = lazy((): SheetElements => {
  const vp = element('div', { id: 'vp' });
  const stage = element('div', { id: 'stage' });
  const bottomUp = {
    cvA: layer('cvA', true),
    lvA: layer('lvA', true),
    cv: layer('cv', true),
    lv: layer('lv', true),
    hq: layer('hq', true),
    overlay: layer('qv-ov'),
    mk: layer('mk'),
  };
  const hud = layer('qv-hud');
  stage.append(...Object.values(bottomUp));
  vp.append(stage, hud);
  return { vp, stage, hud, ...bottomUp };
});

/** Assigning a size, even the same one, throws the pixels away; so it is assigned only when it differs. */
export function resizeCanvas(canvas: HTMLCanvasElement, width: number, height: number): void {
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
}
