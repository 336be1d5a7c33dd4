import * as v from 'valibot';

const Facts = v.object({
  pages: v.optional(v.number()),
  password: v.optional(v.string()),
  unreadable: v.optional(v.unknown()),
});

export type PdfFacts = v.InferOutput<typeof Facts>;

/** The section of `expected.json` that describes the PDFs. */
export const Expected = v.object({ pdf: v.optional(v.record(v.string(), Facts), {}) });
