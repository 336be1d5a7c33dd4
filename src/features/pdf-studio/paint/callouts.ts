import { boxCorners, rectToBox } from '#core/geometry';
import { drawLeaderCallout, drawRevisionCloud, SANS_FONT } from '#engines/measure';
import { textWidth, widestLine } from '#platform/fonts/metrics';
import { calloutLines, centredOn, dashPattern, endOf, startOf, strokeOf } from '../annotations/geometry';
import { type AnnOf, DEFAULT_CALLOUT, DEFAULT_REVISION_TAG } from '../annotations/types';
import type { Painter, PaintSetting } from './painter';

const SCALLOP_SIZE = 14;
/** The faces the measurement library writes these in, and how far above the corner it puts a cloud's tag. */
const CLOUD_TAG_FONT = `bold 9px ${SANS_FONT}`;
const CLOUD_TAG_RISE = 17;
const CALLOUT_FONT = `600 12px ${SANS_FONT}`;

const strokeOptions = (shape: AnnOf<'cloud' | 'leader'>, { pixel }: PaintSetting) => ({
  color: shape.color || '#e11d48',
  lineWidth: Math.max(1.5 * pixel, strokeOf(shape)),
});

const revisionTag = (cloud: AnnOf<'cloud'>): string => cloud.revText || DEFAULT_REVISION_TAG;

export const cloudPainter: Painter<'cloud'> = {
  paint(context, cloud, setting) {
    const options = { ...strokeOptions(cloud, setting), scallopSize: SCALLOP_SIZE };
    drawRevisionCloud(context, boxCorners(rectToBox(cloud)), revisionTag(cloud), options);
  },
  overhang(cloud) {
    const width = Math.max(2 * SCALLOP_SIZE, textWidth(CLOUD_TAG_FONT, revisionTag(cloud)));
    return [centredOn({ x: cloud.x, y: cloud.y - CLOUD_TAG_RISE }, width, 2 * CLOUD_TAG_RISE)];
  },
};

export const leaderPainter: Painter<'leader'> = {
  paint(context, leader, setting) {
    context.setLineDash(dashPattern(leader));
    const text = leader.text || DEFAULT_CALLOUT;
    drawLeaderCallout(context, startOf(leader), endOf(leader), text, strokeOptions(leader, setting));
  },
  overhang(leader) {
    const w = widestLine(CALLOUT_FONT, calloutLines(leader)) + 13;
    return [{ x: leader.x2 > leader.x1 ? leader.x2 : leader.x2 - w, y: leader.y2, w, h: 0 }];
  },
};
