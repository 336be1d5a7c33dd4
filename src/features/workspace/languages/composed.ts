/** Labels made up of other phrases, by their English in lower case. `{key}` stands for the phrase of that key. */

/** Any label. */
export const EXTRA_PHRASES: Record<string, string> = {
  'rotate & mirror': '{rotateTool} & {mirrorTool}',
  'rotate rev a 90° clockwise': '{rotateRight} (A 90°)',
  'rotate rev b 90° clockwise': '{rotateRight} (B 90°)',
  'mirror rev a horizontally': '{flipHoriz} (A)',
  'mirror rev b horizontally': '{flipHoriz} (B)',
  'layer a': '{dxfLayersBtn} A',
  'layer b': '{dxfLayersBtn} B',
  'pen (px)': '{freehandPen} (px)',
  'sha-256 stamp': 'SHA-256 {stampTool}',
  'open rev a and rev b drawings to populate the defect checklist.': '{openA}, {openB}',
  'no defects detected on this sheet.': '{diffsTab}: 0',
  'select a & b pair': '{selectBaseA} + {selectRevB}',
  'cam tables & drc': '{camTables} & {runDfm}',
  'a/b drawing compare': '{compareTerm}',
  'switch to compare & cam workspace': '{compareTerm}',
  dpi: 'DPI',
  'osnap: on': 'OSNAP: ON',
  'osnap: off': 'OSNAP: OFF',
  'ipc english (mils / inches)': 'IPC English (mils/in)',
  'ipc metric (mm / microns)': 'IPC Metric (mm/µm)',
  'ipc english (mils/in)': 'IPC English (mils/in)',
  'ipc metric (mm/µm)': 'IPC Metric (mm/µm)',
  '150 dpi (fast)': '150 DPI',
  '200 dpi': '200 DPI',
  '300 dpi (sharp)': '300 DPI',
  '400 dpi': '400 DPI',
  '600 dpi (ultra)': '600 DPI',
  ready: '✓',
  '(no recent drawings yet)': '—',
};

/** The captions of ribbon groups. */
export const CAPTION_MAP: Record<string, string> = {
  navigation: '{prevBtn} / {nextBtn}',
  display: '{menuView}',
  'view & ceiling': '{menuView}',
  'tools & text': '{menuTools} & {textTab}',
  notes: '{noteTool}',
  numbering: '{pageNumbers}',
  'erase & redact': '{eraser} & {redactBox}',
  'split & loupe': '{splitCurtain} & {loupe4x}',
  'pins & stamps': '{pinMarker} & {stampTool}',
  'page setup': '{eribLayout}',
  'layer management': '{dxfLayersBtn}',
};

/** The fixed options of choice lists. */
export const OPT_MAP: Record<string, string> = {
  'overlay on paper': '{compareTerm} (Paper)',
  'overlay dark (cam)': '{compareTerm} (CAM)',
  'side by side': 'A | B',
  'blink a / b': 'A ↔ B',
  'edit revised (rev b)': '{menuEdit}: Rev B',
  'edit base (rev a)': '{menuEdit}: Rev A',
  'vector diff overlay (a↔b)': '{dxfTabCompare} (A↔B)',
  'side-by-side cad (a | b)': 'CAD (A | B)',
  'blueprint navy': '{enhBlue}',
  // The status; the packs have only the verb.
  open: 'Open',
};
