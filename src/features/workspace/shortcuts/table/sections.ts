/*
 * Joins the five shortcut tables into titled sections, one flat list in section order and a lookup
 * by id.
 */
import { alignmentAndTools } from './alignment';
import { dxfStudioTools } from './drafting';
import { measureMarkupAndCam } from './markup-and-cam';
import { navigationAndDiff } from './navigation';
import { pdfStudioAndExport } from './pdf-studio-and-export';

export const KEYBOARD_SHORTCUTS_SPEC = {
  navigationAndDiff,
  alignmentAndTools,
  measureMarkupAndCam,
  pdfStudioAndExport,
  dxfStudioTools,
};

/**
 * Moving a section changes which row wins a shared key, not just the layout: alt+1 belongs to a
 * row in `nav` and to one in `align`.
 */
export const SECTIONS = [
  { category: 'nav', title: 'Navigation & Diff', rows: navigationAndDiff },
  { category: 'align', title: 'Alignment & Tools', rows: alignmentAndTools },
  { category: 'cam', title: 'Measure, Markup & CAM', rows: measureMarkupAndCam },
  { category: 'edit', title: 'PDF Studio & Export', rows: pdfStudioAndExport },
  { category: 'dxf', title: 'DXF Studio', rows: dxfStudioTools },
] as const;

export type Section = (typeof SECTIONS)[number];

/** The order matters: of several rows that hold one key, the first answers. */
export const ALL_ROWS = SECTIONS.flatMap(({ rows }) => rows);

/**
 * Ids must be unique across all tables, as a repeated one would replace the earlier row here.
 */
export const ROWS_BY_ID = new Map(ALL_ROWS.map((row) => [row.id, row]));
