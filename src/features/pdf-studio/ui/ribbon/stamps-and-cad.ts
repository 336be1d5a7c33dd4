/*
 * Declares the Stamps & CAD tab in two groups. The first holds tools that put a mark, picture or
 * cover on the page. The second mixes two literal commands, for the control frame and the symbol
 * library, with one operation, for the title block.
 */
import { opButton, type StudioTab, toolButton } from './buttons';

/**
 * The tab has no phrase, unlike most of its neighbours, so it offers only its English label.
 * Whiteout and Redact look alike on the page, and their titles are where the user learns the
 * difference: the first says the text stays in the file, the second that the area is removed when
 * saving. Keep that distinction in any rewording. The title block entry passes its own id, as the
 * literal entries beside it do.
 */
export const stampsAndCadTab: StudioTab = {
  key: 'stamps',
  label: 'Stamps & CAD',
  icon: 'stamp',
  title:
    'Inspection Pins, Check/Cross Marks, Images, Handwritten Signatures, QA Stamps, Whiteout, Redaction & CAD Symbols',
  groups: [
    {
      id: 'eStampTools',
      caption: 'Pins & Stamps',
      items: [
        toolButton('pin', { icon: 'pin', label: 'Pin', phrase: 'pinMarker', title: 'Numbered Inspection Pin (Q)' }),
        toolButton('checkmk', { icon: 'check', label: 'Check', title: 'Check Mark' }),
        toolButton('crossmk', { icon: 'x', label: 'Cross', title: 'Cross Mark' }),
        toolButton('image', { icon: 'image', label: 'Image', phrase: 'imageTool', title: 'Place a Picture (I)' }),
        toolButton('sign', { icon: 'sign', label: 'Sign', phrase: 'signTool', title: 'Handwritten Signature (G)' }),
        toolButton('stamp', { icon: 'stamp', label: 'Stamp', phrase: 'stampTool', title: 'QA Stamp (S)' }),
        toolButton('whiteout', {
          icon: 'whiteout',
          label: 'Whiteout',
          phrase: 'whiteoutTool',
          title: 'Cover an Area with White; the Text Stays in the File (W)',
        }),
        toolButton('redact', {
          icon: 'redact',
          label: 'Redact',
          phrase: 'redactBox',
          title: 'Remove an Area for Good When Saving (X)',
        }),
      ],
    },
    {
      id: 'eCadSymbolTools',
      caption: 'CAD & Symbols',
      items: [
        {
          id: 'eGdtBtn',
          icon: 'gdt',
          label: 'GD&T',
          phrase: 'gdtBtn',
          title: 'ASME Y14.5 / ISO 1101 Feature Control Frame (Alt+G)',
          command: 'eGdt',
        },
        opButton('titleblock', {
          id: 'eTitleBlockBtn',
          icon: 'titleBlock',
          label: 'Title Block',
          phrase: 'titleBlockBtn',
          title: 'ISO 7200 / ASME Y14.1 Title Block',
        }),
        {
          id: 'eBlockLibBtn',
          icon: 'blockLib',
          label: 'Symbols',
          phrase: 'symbolsBtn',
          title: 'Engineering Symbol & Block Library (Alt+S)',
          command: 'eBlockLibrary',
        },
      ],
    },
  ],
};
