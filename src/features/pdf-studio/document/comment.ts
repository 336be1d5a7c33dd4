import type { Box } from '#core/geometry';

/** States by their names in the file. */
export const RESOLVED = 'Completed';
export const UNDECIDED = 'None';

/** A comment as read from the PDF's own annotation objects. */
export interface PdfComment {
  key: string;
  /** 0-based. */
  page: number;
  /** The PDF subtype; "Text" is a sticky note. */
  sub: string;
  /** The subtype as the user reads it. */
  type: string;
  author: string;
  date: string;
  contents: string;
  /** What was decided last: "Completed", "Accepted", "Rejected", or another program's own word. Empty while it is open. */
  state: string;
  /** Two opposite corners in PDF user space. */
  rect: readonly number[];
  /** For each marked line of text its four corners in PDF user space, eight numbers. */
  quads: readonly number[];
  color: string;
  /** The key of the comment this one answers. */
  irt: string | null;
}

/** A comment, stamp or form field, which viewers draw over the page's content. */
export interface Overprint {
  /** 0-based. */
  page: number;
  /** In points of the page as shown. */
  box: Box;
  /** It may fill its box, and is not just an outline. */
  opaque: boolean;
}
