/*
 * Builds the appearance tab: a grid of palette cards above a card with the backdrop, scale,
 * minimap and floating bar rows. The current values are read while the templates are built, and a
 * change is handed to the module that owns the setting, so this code keeps no state. What the
 * controls show is therefore as fresh as the last call of `appearanceTab`.
 */
import { html, type TemplateResult } from 'lit-html';
import { enableFloatingBar, isFloatingBarEnabled } from '#features/compare';
import { currentPalette, type Palette } from '#ui/theme';
import { showToast } from '#ui/toast';
import { allowWorldView, isWorldViewActive } from '../../world-view/mode';
import {
  BACKDROP_ORDER,
  BACKDROPS,
  chooseBackdrop,
  choosePalette,
  currentBackdrop,
  PALETTE_LABELS,
  setUiScale,
} from '../appearance';
import { card, checkRow, choiceGrid, section, selectRow } from '../rows';
import { stored } from '../stored-settings';

/**
 * A card without a `label` takes the one from `PALETTE_LABELS`; graphite has its own wording here.
 * The array order is the order on screen.
 */
const PALETTE_CARDS: readonly { value: Palette; label?: string; description: string }[] = [
  { value: 'orvane', description: 'Signature deep obsidian workspace with crimson & emerald accents' },
  { value: 'sapphire', description: 'High-contrast slate-navy engineering theme with cyan highlights' },
  { value: 'obsidian', description: 'True pitch-black OLED substrate for zero glare in darkrooms' },
  {
    value: 'graphite',
    label: 'Graphite Studio (Soft Dark)',
    description: 'Balanced neutral charcoal palette for extended PDF & schematic review',
  },
  { value: 'light', description: 'Crisp high-contrast white paper workspace for bright office lighting' },
];

/**
 * `chosen` compares with the palette in force at this moment. The swatch colour comes from a CSS
 * variable named after the palette, so 'sapphire' uses `--swatch-sapphire`, and a new palette
 * needs such a variable for its swatch.
 */
const paletteGrid = () =>
  choiceGrid(
    PALETTE_CARDS.map(({ value, label = PALETTE_LABELS[value], description }) => ({
      value,
      label,
      description,
      chosen: value === currentPalette(),
      picture: html`<span class="settings-swatch" style="--swatch: var(--swatch-${value})"></span>`,
      choose: () => choosePalette(value),
    })),
  );

const backdropRow = () =>
  selectRow({
    id: 'set-page-canvas-bg',
    label: 'Viewport Canvas Substrate Background',
    description: 'Background color behind drawings in Compare & CAM viewport',
    options: BACKDROP_ORDER.map((value) => ({ value, label: `${BACKDROPS[value].name} (${BACKDROPS[value].color})` })),
    value: currentBackdrop(),
    onChange: chooseBackdrop,
  });

/**
 * The option values are the same five texts that `stored.uiScale` accepts, so what it returns has
 * an option to select. A stored '110' would be read as '100'.
 */
const scaleRow = () =>
  selectRow({
    id: 'set-page-ui-scale',
    label: 'Interface Density & Typography Scale',
    description: 'Adjust overall ribbon, sidebar, and toolbar compactness',
    options: [
      { value: '95', label: 'Compact Workstation (95%)' },
      { value: '100', label: 'Standard Desktop (100% — Default)' },
      { value: '106', label: 'Comfortable / High-DPI (106%)' },
      { value: '125', label: 'Large (125%)' },
      { value: '150', label: 'Extra Large (150%)' },
    ],
    value: stored.uiScale.get(),
    // The toast comes after `setUiScale` has returned, so an error thrown there leaves the success
    // message out.
    onChange(percent) {
      setUiScale(percent);
      showToast(`UI Density Scale set to ${percent}%`);
    },
  });

const worldViewRow = () =>
  checkRow({
    id: 'set-page-minimap-chk',
    label: "Show 2D Bird's-Eye World View Radar Minimap",
    description: 'Displays interactive pan/zoom radar overview in the corner of Compare viewport',
    value: isWorldViewActive(),
    onChange: allowWorldView,
  });

const floatingBarRow = () =>
  checkRow({
    id: 'set-page-hud-chk',
    label: 'Show Floating Bottom Canvas HUD',
    description: 'Displays quick page, diff jump, rotation, color, and zoom pill bar over the viewport',
    value: isFloatingBarEnabled(),
    onChange: enableFloatingBar,
  });

export const appearanceTab = (): TemplateResult =>
  section(
    {
      icon: 'sun',
      title: 'Palette Paper & Application Color Theme',
      description: 'Choose your workstation color palette or switch between Dark CAD and Daylight Paper (White) modes.',
    },
    [paletteGrid(), card([backdropRow(), scaleRow(), worldViewRow(), floatingBarRow()])],
  );
