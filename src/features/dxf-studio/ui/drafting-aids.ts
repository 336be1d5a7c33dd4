import { html, type TemplateResult } from 'lit-html';
import { button } from '#ui/controls';
import { refreshAllUI } from '../document/events';
import { StudioState } from '../document/state';
import { is3DViewActive } from '../view/viewport';

const AIDS = ['grid', 'ortho', 'polar', 'osnap', 'dyn', 'lwt'] as const;

export type DraftingAid = (typeof AIDS)[number];

const SWITCHES = {
  grid: { flag: 'gridEnabled', title: 'Toggle Calibrated CAD Grid (F7)' },
  ortho: { flag: 'orthoEnabled', title: 'Toggle Orthogonal 0°/90° Lock (F8)' },
  polar: { flag: 'polarEnabled', title: 'Toggle 45° Polar Tracking (F10)' },
  osnap: {
    flag: 'osnapEnabled',
    title:
      'Toggle 10-Mode Magnetic Object Snap: Endpoint, Midpoint, Center, Quadrant, Intersection, Perpendicular, Tangent (F3)',
  },
  dyn: { flag: 'dynInputEnabled', title: 'Toggle Live Dynamic Input HUD' },
  lwt: { flag: 'showLineweights', title: 'Toggle Lineweight Display' },
} as const;

export function toggleAid(aid: DraftingAid): void {
  const { flag } = SWITCHES[aid];
  StudioState[flag] = !StudioState[flag];
  refreshAllUI();
}

const aidButton = (aid: DraftingAid): TemplateResult =>
  button({
    id: `dxf-aid-${aid}`,
    label: aid.toUpperCase(),
    title: SWITCHES[aid].title,
    className: 'btn quiet small',
    lit: StudioState[SWITCHES[aid].flag],
    command: ['dxfToggleAid', aid],
  });

export const draftingAidBar = (): TemplateResult => html`
  <div class="floating-bar dxf-aids" role="group" aria-label="Drafting aids">
    ${AIDS.map(aidButton)}
    ${button({
      id: 'dxf-aid-3d',
      label: '3D ISO',
      title: 'Toggle 3D Isometric Extrusion View',
      className: 'btn quiet small',
      lit: is3DViewActive(),
      command: 'dxfToggle3D',
    })}
  </div>
`;
