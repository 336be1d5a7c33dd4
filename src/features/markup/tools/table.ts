/*
 * Maps each tool name to the object that handles its presses, so that a caller can go from the
 * active tool's name to its behaviour, as `toolDone` does to finish pending work.
 */
import type { ToolName } from '../state';
import { areaTool, polylineTool } from './multi-point';
import { balloonTool, pinTool, stampTool, tallyTool } from './one-click';
import { eraserTool, penTool, redactTool } from './stroke';
import { angleTool, circleTool } from './three-point';
import type { MarkupTool } from './tool';
import { calibrateTool, cloudTool, distanceTool, leaderTool } from './two-point';

/**
 * The `Record` type makes a tool name without an entry fail to compile.
 */
export const TOOLS: Record<ToolName, MarkupTool> = {
  calibrate: calibrateTool,
  dist: distanceTool,
  poly: polylineTool,
  area: areaTool,
  tally: tallyTool,
  angle: angleTool,
  rad3: circleTool,
  fai: balloonTool,
  cloud: cloudTool,
  leader: leaderTool,
  pen: penTool,
  pin: pinTool,
  eraser: eraserTool,
  redact: redactTool,
  stamp: stampTool,
};
