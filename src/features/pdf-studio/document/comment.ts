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
  /** "Completed" means resolved. */
  state: string;
  /** Two opposite corners in PDF user space. */
  rect: readonly number[];
  color: string;
  /** The key of the comment this one answers. */
  irt: string | null;
}
