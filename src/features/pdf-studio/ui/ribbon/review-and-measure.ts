/*
 * Declares the Review & Measure tab, with groups for notes, measuring, inspection balloons and
 * comparison. Three kinds of entry are mixed. Tools are picked up and then used on the page,
 * literal objects such as Find, Clear Meas and FAI CSV run a command straight away, and the two
 * compare entries are operations on the open document. The inspection group pairs the tool that
 * places balloons with the command that exports their schedule.
 */
import { opButton, type StudioTab, toolButton } from './buttons';

/**
 * The tool keys, not the labels, tie these buttons to their tools: chl is Highlight, cul is
 * Underline and cst is Strikeout. The cnote tool is also offered on the Home tab under the same
 * phrase, so both buttons should keep the same wording. Only the first two groups have an id of
 * their own; the others can be told apart by caption alone, since each group without data of its
 * own gets the same egrp value, review, when the ribbon is put together.
 */
export const reviewAndMeasureTab: StudioTab = {
  key: 'review',
  label: 'Review & Measure',
  phrase: 'eribReview',
  icon: 'note',
  title: 'Sticky Notes, Text Highlights, In-Place PDF Text Edit, Search, Distance & Area Takeoffs',
  groups: [
    {
      id: 'ctools',
      caption: 'Notes',
      items: [
        toolButton('cnote', { icon: 'note', label: 'Note', phrase: 'noteTool', title: 'Add Sticky Note (N)' }),
        toolButton('chl', {
          icon: 'highlight',
          label: 'Highlight',
          phrase: 'highlightTool',
          title: 'Highlight Comment (J)',
        }),
        toolButton('cul', {
          icon: 'underline',
          label: 'Underline',
          phrase: 'underlineTool',
          title: 'Underline Comment (U)',
        }),
        toolButton('cst', {
          icon: 'strike',
          label: 'Strikeout',
          phrase: 'strikeoutTool',
          title: 'Strikeout Comment (K)',
        }),
        { id: 'eFind', icon: 'search', label: 'Find', phrase: 'findBtn', title: 'Find Text (Ctrl+F)', command: 'find' },
      ],
    },
    {
      id: 'mtools',
      caption: 'Measure',
      items: [
        toolButton('calibrate', {
          icon: 'calibrate',
          label: 'Calibrate',
          title: 'Set the Scale from a Known Length (Shift+K)',
        }),
        toolButton('measure', { icon: 'dist', label: 'Distance', phrase: 'distance', title: 'Measure Distance (M)' }),
        toolButton('area', { icon: 'area', label: 'Area', phrase: 'polygonArea', title: 'Measure Area (Shift+M)' }),
        toolButton('angle', {
          icon: 'angle',
          label: 'Angle (°)',
          phrase: 'angleTool',
          title: 'Angle from Three Points (Shift+G)',
        }),
        toolButton('rad3', {
          icon: 'rad3',
          label: '3-Pt ⌀/R',
          phrase: 'circle3PtTool',
          title: 'Circle from Three Points (Shift+C)',
        }),
        {
          id: 'eClearMeasBtn',
          icon: 'trash',
          label: 'Clear Meas',
          title: 'Remove the Measurements of All Pages',
          command: 'clearMeasure',
        },
      ],
    },
    {
      caption: 'FAI & Inspect',
      items: [
        toolButton('fai', {
          icon: 'faiBalloon',
          label: 'FAI Balloon',
          phrase: 'faiBalloonTool',
          title: 'First-Article Inspection Balloon (Shift+F)',
        }),
        {
          id: 'eFaiExportBtn',
          icon: 'csv',
          label: 'FAI CSV',
          title: 'Export the AS9102 Form 3 Schedule',
          command: 'eExportFai',
        },
      ],
    },
    {
      caption: 'Compare',
      items: [
        opButton('toA', { icon: 'openA', label: 'Send to A', title: 'Compare This Document as Rev A' }),
        opButton('toB', { icon: 'openB', label: 'Send to B', title: 'Compare This Document as Rev B' }),
      ],
    },
  ],
};
