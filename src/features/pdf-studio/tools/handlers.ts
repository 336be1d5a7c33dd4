/*
 * Maps each tool id to the object that answers the pointer while that tool is in hand. The
 * handlers are stateless lookups from here: whoever routes the pointer picks one by id and calls
 * the optional methods it has.
 */
import { editTextTool, orderedSelectTool, typeTextTool } from '../text/text-tools';
import { balloonTool, markTool, pinTool } from './badges';
import { calibrateTool } from './calibrate';
import type { ToolId } from './catalog';
import { stickyNoteTool } from './comments';
import { eraserTool } from './eraser';
import type { ToolHandler } from './handler';
import { beginPan } from './pan';
import { pictureTool, stampTool } from './placing';
import { polygonTool, threePointTool } from './polygon';
import { selectTool } from './select';
import {
  cloudTool,
  coverTool,
  distanceTool,
  leaderTool,
  lineTool,
  outlineTool,
  penTool,
  textMarkupTool,
} from './shapes';

/**
 * The full `Record` makes the compiler reject a `ToolId` without an entry. Some ids share one
 * handler, as 'image' and 'sign' do, so such a handler must read from the tool state whatever
 * differs. The factory calls run once, when the module loads.
 */
export const TOOL_HANDLERS: Readonly<Record<ToolId, ToolHandler>> = {
  select: selectTool,
  multisel: orderedSelectTool,
  text: typeTextTool,
  edittext: editTextTool,
  hand: { press: beginPan },
  cnote: stickyNoteTool,
  draw: penTool,
  eraser: eraserTool,
  rect: outlineTool('rect'),
  circle: outlineTool('circle'),
  line: lineTool('line'),
  arrow: lineTool('arrow'),
  poly: polygonTool,
  cloud: cloudTool,
  leader: leaderTool,
  pin: pinTool,
  checkmk: markTool('checkmk'),
  crossmk: markTool('crossmk'),
  image: pictureTool,
  sign: pictureTool,
  stamp: stampTool,
  whiteout: coverTool('whiteout'),
  redact: coverTool('redact'),
  highlight: coverTool('highlight'),
  chl: textMarkupTool('chl'),
  cul: textMarkupTool('cul'),
  cst: textMarkupTool('cst'),
  calibrate: calibrateTool,
  measure: distanceTool,
  area: polygonTool,
  angle: threePointTool('angle'),
  rad3: threePointTool('rad3'),
  fai: balloonTool,
};
