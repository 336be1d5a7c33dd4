/*
 * Ties each tool id to the object that carries out the tool: its words, prompt, cursor and click
 * behaviour. Select, pan and orbit are written out here, while the others come from the modules
 * that implement them. Activation, the command line and the pointer-facing code can thus look a
 * tool up by id without knowing its kind.
 */
import { StudioState, type ToolId } from '../document/state';
import {
  angularDimensionTool,
  coordinateTool,
  diameterDimensionTool,
  leaderTool,
  linearDimensionTool,
  measureTool,
  radiusDimensionTool,
} from './annotate';
import { chamferTool, filletTool } from './corner-tools';
import { insertTool, textTool } from './dialog-tools';
import { hatchTool, lineTool, polylineTool, splineTool } from './draw-paths';
import {
  arcTool,
  boxTool,
  circleTool,
  constructionLineTool,
  donutTool,
  ellipseTool,
  pointTool,
  polygonTool,
  rectTool,
  revisionCloudTool,
} from './draw-shapes';
import { copyTool, mirrorTool, moveTool, polarArrayTool, rotateTool, scaleTool } from './modify-tools';
import { breakTool, extendTool, matchPropertiesTool, offsetTool, trimTool } from './pick-tools';
import { collectPoint, type Tool } from './tool';

/**
 * The Record type makes the compiler demand an entry for each ToolId. The command line takes the
 * first entry whose words include the typed one, so if two tools shared a word, the earlier would
 * win.
 */
export const TOOLS: Readonly<Record<ToolId, Tool>> = {
  // The pointer serves these three itself; only a typed point reaches their click.
  select: {
    words: ['SELECT', 'ESC'],
    // Prompts are functions so that they can quote settings as they stand when the tool is chosen,
    // as the fillet's does with its radius.
    prompt: () =>
      'Select mode: Click entity, drag Window (L→R blue) / Crossing (R→L green), or drag blue vertex grips.',
    click: collectPoint,
  },
  pan: {
    words: ['PAN', 'P'],
    prompt: () => 'Pan mode: Drag canvas to pan modelspace.',
    cursor: 'grab',
    click: collectPoint,
  },
  orbit: { words: ['ORBIT', '3DORBIT', '3DO'], cursor: 'grab', click: collectPoint },

  line: lineTool,
  polyline: polylineTool,
  rect: rectTool,
  polygon: polygonTool,
  circle: circleTool,
  arc: arcTool,
  ellipse: ellipseTool,
  spline: splineTool,
  donut: donutTool,
  revcloud: revisionCloudTool,
  xline: constructionLineTool,
  box3d: boxTool,
  hatch: hatchTool,
  point: pointTool,
  insert: insertTool,

  text: textTool,
  dim: linearDimensionTool,
  dimang: angularDimensionTool,
  dimrad: radiusDimensionTool,
  dimdia: diameterDimensionTool,
  leader: leaderTool,
  measure: measureTool,
  id: coordinateTool,

  move: moveTool,
  copy: copyTool,
  rotate: rotateTool,
  scale: scaleTool,
  mirror: mirrorTool,
  arraypolar: polarArrayTool,
  offset: offsetTool,
  trim: trimTool,
  extend: extendTool,
  fillet: filletTool,
  chamfer: chamferTool,
  break: breakTool,
  matchprop: matchPropertiesTool,
};

/**
 * Looks at own keys only, so inherited names such as "constructor" are refused, which the `in`
 * operator would let through.
 */
export const isToolId = (name: string): name is ToolId => Object.hasOwn(TOOLS, name);

/**
 * Looked up anew on each call; a result that is kept goes stale once setActiveTool runs.
 */
export const activeTool = (): Tool => TOOLS[StudioState.activeTool];
