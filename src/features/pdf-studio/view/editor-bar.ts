import { pageWrap } from './page-layers';

/**
 * Keeps the bar of an on-page editor, whose box starts `boxLeft` pixels into the page, within the page's width. A page
 * shown small is narrower than the bar, which then stands out on both sides.
 */
export function keepBarOverPage(bar: HTMLElement, boxLeft: number): void {
  const slack = pageWrap().clientWidth - bar.offsetWidth;
  bar.style.left = `${(slack < 0 ? slack / 2 : Math.min(boxLeft, slack)) - boxLeft}px`;
}
