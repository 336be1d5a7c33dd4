/** The tools that make one shape of a fixed number of points. */
import { distance, lerp, type Point } from '#core/geometry';
import { positiveOr } from '#core/numbers';
import { logCommand } from '../document/command-log';
import { StudioState } from '../document/state';
import { between, heading, vectorTo } from '../geometry/points';
import { rectangleVertices } from '../geometry/shapes';
import { setViewPreset } from '../view/orientation';
import { is3DViewActive } from '../view/viewport';
import { addEntities, createBaseEntityProps } from './new-entity';
import {
  closedPolyline,
  create3DBoxEntity,
  createDonutEntity,
  createRegularPolygon,
  createRevisionCloud,
} from './shape-builders';
import { afterPoints, type Tool } from './tool';
import { shownAngle, shownLength, shownPoint, shownSize } from './wording';

/** The sizes that two clicks in one place give. */
const FALLBACK = { radius: 0.1, majorAxis: { x: 15, y: 0 } };
/**
 * The length of the minor axis relative to the major one. Two clicks fix only the major axis, so a
 * half axis of 20 gets a minor half axis of 11.
 */
const ELLIPSE_RATIO = 0.55;
/** A construction line reaches this far to either side of its first point. */
const XLINE_REACH = 500;

/**
 * Shared by the circle and the arc. Two points in one place get the fallback radius, so neither
 * shape ends up with a radius of zero.
 */
const circleThrough = (centre: Point, rim: Point) => ({
  cx: centre.x,
  cy: centre.y,
  r: positiveOr(distance(centre, rim), FALLBACK.radius),
});

export const pointTool: Tool = {
  words: ['PO', 'POINT'],
  prompt: () => 'POINT: Click anywhere in modelspace to place a CAD POINT.',
  draws: true,
  // One click completes the shape and nothing is returned, so the tool stays in hand for the next
  // point.
  click(point) {
    const props = createBaseEntityProps('POINT');
    addEntities('Draw Point', { ...props, ...point });
    logCommand(`Placed POINT at ${shownPoint(point)} on layer ${props.layer}.`);
  },
};

export const donutTool: Tool = {
  words: ['DO', 'DONUT'],
  draws: true,
  click(centre) {
    // The state holds radii, whereas ID and OD are diameters, hence the doubling: an inner radius
    // of 2 is reported as ID 4.
    const [inner, outer] = [StudioState.donutInnerR, StudioState.donutOuterR].map((radius) => shownLength(2 * radius));
    addEntities('Draw Donut', createDonutEntity(centre.x, centre.y));
    logCommand(`Placed DONUT (ID=${inner}, OD=${outer}) at ${shownPoint(centre)}.`);
  },
};

/**
 * `spansBox` makes applyOrthoAndSnap leave out the ortho lock and polar tracking. Measured from
 * the first corner, the ortho lock would flatten the box to a line.
 */
export const rectTool: Tool = {
  words: ['REC', 'RECT', 'RECTANG'],
  prompt: () => 'RECTANG: Click first corner point, then opposite corner point.',
  draws: true,
  spansBox: true,
  click: afterPoints(2, ([a, b]) => {
    addEntities('Draw Rectangle', closedPolyline(rectangleVertices(a, b)));
    return { report: `Created RECTANGLE (${shownSize(a, b)}).` };
  }),
};

export const circleTool: Tool = {
  words: ['C', 'CIRCLE'],
  prompt: () => 'CIRCLE: Click center point, then radius point.',
  draws: true,
  click: afterPoints(2, ([centre, rim]) => {
    // Worked out once for both the entity and the report, so the logged radius is the one drawn,
    // even when it is the fallback.
    const circle = circleThrough(centre, rim);
    addEntities('Draw Circle', { ...createBaseEntityProps('CIRCLE'), ...circle });
    return { report: `Created CIRCLE R=${shownLength(circle.r)} at ${shownPoint(centre)}.` };
  }),
};

export const arcTool: Tool = {
  words: ['A', 'ARC'],
  prompt: () => 'ARC: Click center point, then radius/start point, then end angle point.',
  draws: true,
  click: afterPoints(3, ([centre, start, end]) => {
    // The third click gives only a direction; its distance from the centre is ignored. With centre
    // (0,0), start (5,0) and end (0,9), the radius is 5 and the arc ends straight above the
    // centre.
    const arc = { ...circleThrough(centre, start), startAngle: heading(centre, start), endAngle: heading(centre, end) };
    addEntities('Draw Arc', { ...createBaseEntityProps('ARC'), ...arc });
    return {
      report: `Created ARC R=${shownLength(arc.r)} (${shownAngle(arc.startAngle)} → ${shownAngle(arc.endAngle)}).`,
    };
  }),
};

export const ellipseTool: Tool = {
  words: ['EL', 'ELLIPSE'],
  prompt: () => 'ELLIPSE: Click center point, then major axis endpoint.',
  draws: true,
  click: afterPoints(2, ([centre, apex]) => {
    // The major axis is kept as a vector from the centre, not as a point: centre (10,10) and apex
    // (30,10) give (20,0). Clicks in one place would give an axis without length or direction, so
    // the fallback steps in.
    const axis = distance(centre, apex) > 0 ? vectorTo(centre, apex) : FALLBACK.majorAxis;
    const ellipse = { cx: centre.x, cy: centre.y, mx: axis.x, my: axis.y, ratio: ELLIPSE_RATIO };
    addEntities('Draw Ellipse', { ...createBaseEntityProps('ELLIPSE'), ...ellipse });
    return { report: `Created ELLIPSE at ${shownPoint(centre)}.` };
  }),
};

export const polygonTool: Tool = {
  words: ['POL', 'POLYGON'],
  draws: true,
  click: afterPoints(2, ([centre, corner]) => {
    // The second click is passed on as a corner, while the number of sides comes from the state.
    // The report counts the points of the finished polygon instead of repeating that setting.
    const polygon = createRegularPolygon(centre.x, centre.y, corner.x, corner.y, StudioState.polygonSides);
    addEntities('Draw Polygon', polygon);
    return { report: `Created ${polygon.points.length}-sided POLYGON at ${shownPoint(centre)}.` };
  }),
};

export const revisionCloudTool: Tool = {
  words: ['RC', 'REVCLOUD'],
  draws: true,
  spansBox: true,
  click: afterPoints(2, ([a, b]) => {
    // Takes two opposite corners, like the rectangle, and needs `spansBox` for the same reason.
    addEntities('Draw Revision Cloud', createRevisionCloud(a.x, a.y, b.x, b.y));
    return { report: `Created scalloped REVCLOUD (${shownSize(a, b)}).` };
  }),
};

export const boxTool: Tool = {
  words: ['BOX', '3DBOX', '3DFACE', 'EXTRUDE'],
  draws: true,
  spansBox: true,
  click: afterPoints(2, ([a, b]) => {
    const box = create3DBoxEntity(a.x, a.y, b.x, b.y);
    addEntities('Draw 3D Box', box);
    // Seen from straight above, the height of the box would not show. A 3D view that is already
    // active is left as the user turned it.
    if (!is3DViewActive()) setViewPreset('sw_iso');
    return { report: `Created 3D Extruded Box (${shownSize(a, b, 1)} × Z=${box.thickness}).` };
  }),
};

export const constructionLineTool: Tool = {
  words: ['XL', 'XLINE', 'RAY'],
  draws: true,
  click: afterPoints(2, ([through, towards]) => {
    // Turns the fixed reach into a multiple of the clicked distance, as lerp expects. Points (0,0)
    // and (10,0) give 50, which puts the ends at (-500,0) and (500,0). The second click therefore
    // sets only the direction.
    const reach = XLINE_REACH / (distance(through, towards) || 1);
    const ends = between(lerp(through, towards, -reach), lerp(through, towards, reach));
    // Stored as an ordinary LINE of finite length. The linetype must follow the spread base
    // fields, or the active linetype would replace it.
    addEntities('Draw Construction XLine', { ...createBaseEntityProps('LINE'), ...ends, linetype: 'DASHED' });
    return { report: `Created construction XLINE through ${shownPoint(through)}.` };
  }),
};
