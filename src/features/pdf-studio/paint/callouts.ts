/*
 * Paints revision clouds and leader callouts by handing their geometry, text and stroke to the
 * measurement library. The library places the tag and the text itself, so each `overhang` works
 * out their extent separately from the fonts and offsets kept here. Those numbers have to agree
 * with what the library draws.
 */
import { boxCorners, rectToBox, startWithin } from '#core/geometry';
import { drawLeaderCallout, drawRevisionCloud, REVISION_TAG_FONT, revisionTagWidth, SANS_FONT } from '#engines/measure';
import { textWidth, widestLine } from '#platform/fonts/metrics';
import { calloutLines, centredOn, dashPattern, endOf, grown, startOf, strokeOf } from '../annotations/geometry';
import { type AnnOf, DEFAULT_CALLOUT, DEFAULT_REVISION_TAG } from '../annotations/types';
import type { Painter, PaintSetting } from './painter';

const SCALLOP_SIZE = 14;
/** How far above the corner the middle of a cloud's tag is. */
const CLOUD_TAG_RISE = 19;
/** The face the measurement library writes these in. */
const CALLOUT_FONT = `600 12px ${SANS_FONT}`;

/**
 * The record's own stroke width counts only above 1.5 pixels, so a thin line stays visible when
 * zoomed out.
 */
const strokeOptions = (shape: AnnOf<'cloud' | 'leader'>, { pixel }: PaintSetting) => ({
  color: shape.color || '#e11d48',
  lineWidth: Math.max(1.5 * pixel, strokeOf(shape)),
});

/**
 * Drawing and measuring both take the text from here, so the default tag is measured like a
 * written one.
 */
const revisionTag = (cloud: AnnOf<'cloud'>): string => cloud.revText || DEFAULT_REVISION_TAG;

export const cloudPainter: Painter<'cloud'> = {
  paint(context, cloud, setting) {
    const options = { ...strokeOptions(cloud, setting), scallopSize: SCALLOP_SIZE };
    drawRevisionCloud(context, boxCorners(rectToBox(cloud)), revisionTag(cloud), options);
  },
  overhang(cloud) {
    const width = revisionTagWidth(textWidth(REVISION_TAG_FONT, revisionTag(cloud)));
    // The box is centred on the cloud's left edge and ends at its top: for a cloud at y = 100 it
    // spans 62 to 100.
    const tag = centredOn({ x: cloud.x, y: cloud.y - CLOUD_TAG_RISE }, width, 2 * CLOUD_TAG_RISE);
    return [grown(cloud, SCALLOP_SIZE / 2), tag];
  },
};

export const leaderPainter: Painter<'leader'> = {
  paint(context, leader, setting) {
    context.setLineDash(dashPattern(leader));
    const text = leader.text || DEFAULT_CALLOUT;
    const sheet = { minX: 0, minY: 0, maxX: setting.page.width, maxY: setting.page.height };
    drawLeaderCallout(context, startOf(leader), endOf(leader), text, { ...strokeOptions(leader, setting), sheet });
  },
  overhang(leader, { page }) {
    const w = widestLine(CALLOUT_FONT, calloutLines(leader)) + 13;
    // The text goes on the side the leader points to, and to the left when both ends have the same
    // x. From x1 = 200 to x2 = 50 with w = 80 it would start at -30, hence the page's bounds in
    // the next line.
    const beside = leader.x2 > leader.x1 ? leader.x2 : leader.x2 - w;
    return [{ x: startWithin(0, page.width, beside, w), y: leader.y2, w, h: 0 }];
  },
};
