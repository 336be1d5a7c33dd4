import { html, nothing, type TemplateResult } from 'lit-html';
import type { CommandRef } from './commands';
import { button } from './controls';
import { type DataAttributes, dataset } from './dataset';
import { t, tCaption } from './i18n/language';
import { type IconName, icon } from './icons/icon';
import { tabStrip } from './tabs';
import './ribbon.css';

export interface RibbonButton {
  id?: string;
  icon?: IconName;
  /** English; translated when it is rendered. */
  label?: string;
  /** The phrase key of the label, where its English is worded otherwise. */
  phrase?: string;
  title?: string;
  command: CommandRef;
  /** Small buttons stack three high; a large one has its icon above its label. */
  small?: boolean;
  lit?: () => boolean;
  disabled?: () => boolean;
  className?: string;
  data?: DataAttributes;
}

/** A button, several items side by side on one line, or any control (see `controls.ts`), which takes one line. */
export type RibbonItem = RibbonButton | { row: readonly RibbonItem[]; id?: string } | (() => unknown);

export interface RibbonGroup {
  id?: string;
  caption: string;
  captionId?: string;
  captionTitle?: () => string;
  items: readonly RibbonItem[];
  /** Lines that small items stack to before a new column begins; three unless given. */
  lines?: 1 | 2 | 3;
  hidden?: () => boolean;
  data?: DataAttributes;
}

export interface RibbonTab<Key extends string = string> {
  key: Key;
  label: string;
  phrase?: string;
  icon?: IconName;
  title?: string;
  /** On the tab's button. */
  data?: DataAttributes;
  panelId?: string;
  panelData?: DataAttributes;
  groups: readonly RibbonGroup[];
}

interface Ribbon<Key extends string> {
  id?: string;
  tabsId?: string;
  /** Of the tab strip together with what trails it. */
  tabRowId?: string;
  tabs: readonly RibbonTab<Key>[];
  active: Key;
  onSelect(key: Key): unknown;
  /** Stands at the right end of the tab strip: the tool pill, quick buttons. */
  trailing?: unknown;
}

function itemView(item: RibbonItem, inRow = false): unknown {
  if (typeof item === 'function') return html`<div class="ribbon-line">${item()}</div>`;
  if ('row' in item) {
    return html`<div class="ribbon-line" id=${item.id ?? nothing}>${item.row.map((inner) => itemView(inner, true))}</div>`;
  }
  const isSmall = item.small || inRow;
  return button({
    ...item,
    label: item.label && t(item.label, item.phrase),
    className: `${isSmall ? 'btn quiet small' : 'tb'} ${item.className ?? ''}`,
    twoLines: !isSmall,
    lit: item.lit?.(),
    disabled: item.disabled?.(),
  });
}

const groupView = (group: RibbonGroup) => html`
  <div class="ribbon-group" id=${group.id ?? nothing} role="group" aria-label=${group.caption} ?hidden=${group.hidden?.()} ${dataset(group.data)}>
    <div class="ribbon-items" data-lines=${group.lines ?? 3}>${group.items.map((item) => itemView(item))}</div>
    <div class="cap" id=${group.captionId ?? nothing} title=${group.captionTitle?.() ?? nothing}>${tCaption(group.caption)}</div>
  </div>
`;

/** A strip too wide for the window scrolls sideways under a plain wheel. */
export const wheelScroll = {
  passive: true,
  handleEvent({ currentTarget, deltaY }: WheelEvent): void {
    if (currentTarget instanceof HTMLElement) currentTarget.scrollLeft += deltaY;
  },
};

/** Every panel is rendered, shown or not, so that each control keeps its id and its state. */
export function ribbon<Key extends string>({
  id,
  tabsId,
  tabRowId,
  tabs,
  active,
  onSelect,
  trailing,
}: Ribbon<Key>): TemplateResult {
  const strip = tabStrip({
    id: tabsId,
    tabs: tabs.map((tab) => ({ ...tab, label: t(tab.label, tab.phrase) })),
    active,
    onSelect,
    tabClassName: 'qv-tab-btn',
  });
  const panelView = (tab: RibbonTab<Key>) => html`
    <div
      id=${tab.panelId ?? nothing}
      class="qv-ribbon-panel${tab.key === active ? ' active' : ''}"
      role="tabpanel"
      ${dataset(tab.panelData)}
      @wheel=${wheelScroll}
    >${tab.groups.map(groupView)}</div>
  `;
  return html`
    <div class="qv-ribbon-container">
      <div id=${tabRowId ?? nothing} class="qv-ribbon-tabs">${strip}<span class="grow"></span>${trailing}</div>
      <div id=${id ?? nothing} class="qv-ribbon-content">${tabs.map(panelView)}</div>
    </div>
  `;
}

interface ToolPill {
  id: string;
  nameId: string;
  /** The active tool and what it waits for; nothing hides the pill. */
  name: string | undefined;
  buttons: readonly RibbonButton[];
}

/** Says which tool is armed, and offers Done, Rewind, Cancel and Off. */
export const toolPill = ({ id, nameId, name, buttons }: ToolPill): TemplateResult => html`
  <div id=${id} class="tool-pill" ?hidden=${name === undefined}>
    ${icon('crosshair')}<b id=${nameId} class="truncate" title=${name ?? nothing}>${name}</b>
    ${buttons.map((item) => itemView(item, true))}
  </div>
`;
