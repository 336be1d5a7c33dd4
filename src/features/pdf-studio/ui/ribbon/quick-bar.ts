import { html, type TemplateResult } from 'lit-html';
import { type ButtonOptions, button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { isNightOn } from '../../view/night';
import { thumbnailsShown } from '../../view/thumbnails';
import { commentsLabel, isPanelShown } from '../side-panel';

const toggle = (options: ButtonOptions) => button({ className: 'btn quiet small', ...options });

/** The view switches at the right end of the ribbon's tab strip. */
export const quickBarView = (): TemplateResult => html`<div class="row studio-quick-bar">
  ${toggle({
    id: 'eThumbBtn',
    icon: 'sidebarLeft',
    label: t('Pages', 'pagesTab'),
    title: 'Toggle Left Page Thumbnails Rail',
    command: 'toggleThumbs',
    lit: thumbnailsShown(),
  })}
  ${toggle({
    id: 'eNightBtn',
    icon: 'moon',
    label: t('Invert', 'invertBtn'),
    title: 'Toggle Dark Blueprint / Night Page Inversion (Ctrl+Shift+N)',
    command: 'night',
    lit: isNightOn(),
  })}
  ${toggle({
    id: 'ePanelBtn',
    icon: 'note',
    label: commentsLabel(),
    title: 'Toggle Comments Drawer (Optional)',
    command: 'togglePanel',
    lit: isPanelShown(),
  })}
</div>`;
