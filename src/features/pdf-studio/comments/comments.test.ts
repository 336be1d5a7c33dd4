/*
 * Checks reading, writing, drawing and exporting of PDF comments against documents built in
 * memory. Tests either make their own annotations or start from `reviewedDocument`, whose text box
 * is the first annotation and therefore also the first comment. They then change the document
 * through the write functions or `drawBareComments` and read it back, as comments, as raw objects
 * or as the drawing operators of a picture. Keys come from `readComments` and are what the write
 * functions take to find a comment again.
 */
import { type PDFDocument, PDFHexString, PDFName, type PDFRef, PDFStream, PDFString } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { createPdf, loadPdf, savePdf } from '#engines/pdf/load-save';
import { dictAt, setEntries, valueAt } from '#engines/pdf/objects';
import { contentText } from '#engines/pdf/page-content';
import { drawBareComments } from './bare';
import { toTheMinute } from './dates';
import { commentsAsCsv, commentsAsText } from './export';
import { annotationsOf, numberAnnotations, readComments } from './read';
import { layOutText } from './text-layout';
import { threadsOf } from './threads';
import { removeAllComments, removeThread, writeNote, writeState, writeText } from './write';

/** As another viewer writes them: a text box with a pop-up, a tag and a thread three deep; a stray reply; a link. */
async function reviewedDocument(): Promise<PDFDocument> {
  const writer = await createPdf();
  const { node } = writer.addPage();
  // The returned reference is what later annotations put into `IRT` or `Parent`, so an annotation
  // must be added before those that answer it.
  const add = (Subtype: string, text: string, entries = {}) => {
    const ref = writer.context.register(writer.context.obj({ Subtype, Contents: PDFString.of(text), ...entries }));
    node.addAnnot(ref);
    return ref;
  };
  // The picture, the contents, the rich text and the pop-up each carry "OLD", so that a search for
  // it finds whichever copy an edit or a deletion has left behind.
  const AP = { N: writer.context.register(writer.context.stream('(OLD words)')) };
  const box = add('FreeText', 'OLD', {
    AP,
    RC: PDFString.of('OLD rich'),
    C: [1, 0, 2],
    M: PDFString.of("D:2026030409+02'00"),
  });
  add('Popup', 'OLD popup', { Parent: box });
  const link = add('Link', 'link');
  add('Text', 'stray', { IRT: link });
  const reply = add('Text', 'first', { IRT: box });
  // A `State` without a `StateModel` makes no decision, so this stays a reply with words of its
  // own. Its text begins like a spreadsheet formula for the sake of the CSV test.
  add('Text', '=HYPERLINK("x")', { IRT: box, T: PDFString.of('Ann'), State: PDFString.of('Completed') });
  add('Text', 'answer to first', { IRT: reply });
  // A member of a group is no reply: the tests expect it neither in the threads nor in the
  // numbering of the exports.
  add('StrikeOut', '', { IRT: box, RT: 'Group' });
  // A second way to the text box, from the catalog. Taking it off the list of its page alone would
  // leave it within reach.
  writer.catalog.set(writer.context.obj('StructTreeRoot'), writer.context.obj({ K: { Type: 'OBJR', Obj: box } }));
  return writer;
}

/**
 * Saving and loading first shows what the file would hold. All indirect objects are searched, even
 * those that no page refers to any more, so leftovers of deleted text come to light.
 */
const everythingIn = async (writer: PDFDocument): Promise<string> =>
  (await loadPdf(await savePdf(writer))).context.enumerateIndirectObjects().join('\n');

test('a note is as small on a sheet with a large user unit as on any other', async () => {
  const writer = await createPdf();
  setEntries(writer.addPage([100, 100]).node, { UserUnit: 9 });
  writeNote(writer, 0, { x: 90, y: 90 }, { author: 'Ann', text: 'Check', color: '#ffc400' });
  // Shown lengths are divided by the user unit of 9: 90 becomes 10, measured from the left and
  // down from the top at 100, which gives x 10 and an upper edge of 90. The side of 2 is 18 points
  // as shown.
  expect(readComments(writer)[0].rect).toEqual([10, 88, 12, 90]);
});

test('every comment is listed, each reply after the one it answers', async () => {
  const comments = readComments(await reviewedDocument());
  // The 2 in `C` is beyond the range of a colour and counts as 1, hence ff for blue. The date
  // lacks minutes, which are taken for 00, so 09:00 at +02:00 is 07:00 UTC. Without a `Rect` the
  // comment is still listed.
  expect(comments[0]).toMatchObject({
    type: 'Text box',
    color: '#ff00ff',
    date: toTheMinute(new Date('2026-03-04T07:00Z')),
    rect: [],
  });
  // The answer to "first" comes before the formula, although it was written after it. The stray
  // reply answers a link, which is no comment, so it heads a thread of its own.
  expect(threadsOf(comments).map((thread) => thread.map(({ contents }) => contents))).toEqual([
    ['OLD', 'first', 'answer to first', '=HYPERLINK("x")'],
    ['stray'],
  ]);
});

test('a decision made elsewhere is the state of its comment, and no reply', async () => {
  const writer = await createPdf();
  const { node } = writer.addPage();
  const add = (text: string, entries = {}) => {
    const dict = writer.context.obj({ Subtype: 'Text', Contents: PDFString.of(text), ...entries });
    const ref = writer.context.register(dict);
    node.addAnnot(ref);
    return ref;
  };
  // Returns the reference of the decision, so that the next decision or a remark can answer it in
  // turn.
  const decide = (IRT: PDFRef, State: string, M = '', StateModel = 'Review') =>
    add(`${State} set by Ann`, { IRT, State, StateModel, M: PDFString.of(M), F: 30 });
  // "former" carries a state and a model but answers nothing. It is therefore a remark with a
  // state of its own, not a decision.
  const [done, reopened, refused, ticked, former] = ['done', 'reopened', 'refused', 'ticked', 'former'].map((text) =>
    add(text, text === 'former' ? { State: 'Completed', StateModel: 'Review' } : {}),
  );
  // The order in time counts, not that in the list or of the digits: 09:00 at +02:00 is 07:00 UTC,
  // an hour before the "Completed" of 08:00 UTC, which therefore wins.
  decide(done, 'None', "D:20260304090000+02'00'");
  decide(done, 'Completed', 'D:20260304080000Z');
  // Three decisions in a chain, all without a date. Their time counts as 0 and the sort keeps
  // their order in the list, so the "None" at the end wins.
  const last = decide(decide(decide(reopened, 'Accepted'), 'Completed'), 'None');
  // Answers a decision, yet must be listed as a reply to "reopened", three decisions further up.
  add('Not yet', { IRT: last });
  decide(refused, 'Rejected');
  // A tick under the model "Marked" is left out of the decisions, so the comment keeps an empty
  // state, and the tick is not listed as a remark either.
  decide(ticked, 'Marked', '', 'Marked');

  const listed = () => readComments(writer).map(({ contents, state, irt }) => [contents, state, irt]);
  expect(listed()).toEqual([
    ['done', 'Completed', null],
    ['reopened', '', null],
    ['refused', 'Rejected', null],
    ['ticked', '', null],
    ['former', 'Completed', null],
    ['Not yet', '', reopened.toString()],
  ]);
  // The `s` flag lets `.*` run across rows: "done", "reopened" and "refused" follow each other in
  // this order.
  expect(commentsAsCsv(readComments(writer))).toMatch(/,Resolved,.*,Open,.*,Rejected,/s);

  // Two states in quick succession: the second must win over the first and over the state that the
  // comment itself carries. "refused" then changes its state in spite of another reviewer's
  // rejection.
  writeState(writer, former.toString(), 'Bob', 'None');
  writeState(writer, former.toString(), 'Bob', 'Completed');
  writeState(writer, refused.toString(), 'Bob', 'Completed');
  expect(listed().map(([, state]) => state)).toEqual(['Completed', '', 'Completed', '', 'Completed', '']);
  // By a clock that is ahead of ours.
  decide(ticked, 'Rejected', 'D:29990101');
  // The new state must win although the rejection is dated 2999, so the present time alone would
  // not do as its date.
  writeState(writer, ticked.toString(), 'Bob', 'Completed');
  expect(listed()[3][1]).toBe('Completed');
  removeThread(writer, reopened.toString());
  removeThread(writer, former.toString());
  expect(await everythingIn(writer)).not.toMatch(/reopened|Accepted|Not yet|former/);
  // What is left are "done" with 2 decisions, "refused" with 2 and "ticked" with 3, its tick
  // included: 3 + 3 + 4. A higher count would mean that decisions outlive their comment.
  expect(annotationsOf(writer)).toHaveLength(10);
});

test('a deleted comment takes its whole thread and its pop-up out of the file', async () => {
  const writer = await reviewedDocument();
  const [{ key }] = readComments(writer);
  removeThread(writer, key);
  expect(readComments(writer).map(({ contents }) => contents)).toEqual(['stray']);
  // "first" also matches the answer to it, so this covers replies at both depths along with the
  // pop-up and the old picture.
  expect(await everythingIn(writer)).not.toMatch(/OLD|first/);
  // A key can outlive its comment, for instance in an edit begun before the deletion. Writing to
  // it must fail with a message, not pass in silence.
  await expect(writeText(writer, key, 'new')).rejects.toThrow('no longer in the document');
  removeAllComments(writer);
  // The link remains: clearing the comments must not touch annotations of other kinds.
  expect(writer.getPage(0).node.Annots()?.size()).toBe(1);
});

test('comments written into the list of their page are still told apart when one of them has gone', async () => {
  const writer = await createPdf();
  const { node } = writer.addPage();
  const notes = ['first', 'second', 'third'].map((text) => ({ Subtype: 'Text', Contents: PDFString.of(text) }));
  // The notes stand in the array itself and have no object numbers of their own to be told apart
  // by.
  setEntries(node, { Annots: writer.context.obj(notes) });
  const loaded = async (bytes: Uint8Array) => {
    const document = await loadPdf(bytes);
    numberAnnotations(document);
    return document;
  };
  const bytes = await savePdf(writer);
  // These keys are used on other copies loaded from the same bytes, so numbering must give the
  // same result each time.
  const [first, second] = readComments(await loaded(bytes));

  const withoutFirst = await loaded(bytes);
  removeThread(withoutFirst, first.key);
  const withoutBoth = await loaded(await savePdf(withoutFirst));
  // "second" has moved from place 1 to place 0 by now. A key that meant the place would hit
  // "third".
  removeThread(withoutBoth, second.key);
  expect(readComments(withoutBoth).map(({ contents }) => contents)).toEqual(['third']);
});

test('a comment that several pages list is deleted on one of them alone', async () => {
  const writer = await createPdf();
  // One array object serves all three pages, so a change made in it directly would show on each of
  // them. The null entry must be passed over.
  const Annots = writer.context.register(writer.context.obj([{ Subtype: 'Square' }, null]));
  for (const { node } of [writer.addPage(), writer.addPage(), writer.addPage()]) setEntries(node, { Annots });
  numberAnnotations(writer);
  removeThread(writer, readComments(writer)[1].key);
  expect(readComments(writer).map(({ page }) => page)).toEqual([0, 2]);
});

test('an edited text box shows its new words and keeps none of the old', async () => {
  const writer = await reviewedDocument();
  await writeText(writer, readComments(writer)[0].key, 'Ø5');
  expect(readComments(writer)[0].contents).toBe('Ø5');
  expect(await everythingIn(writer)).not.toMatch(/OLD (words|rich)/);
  // D8 and 35 are the codes of "Ø" and "5" in the WinAnsi encoding, one byte each.
  expect(contentText([valueAt(dictAt(annotationsOf(writer)[0].dict, 'AP'), 'N')])).toContain('<D835> Tj');
});

test('an edited text box keeps its colour, its alignment and its opacity', async () => {
  const writer = await reviewedDocument();
  const [{ dict }] = annotationsOf(writer);
  setEntries(dict, { DA: PDFString.of('0 1 1 0 k /Helv 10 Tf'), Q: 2, CA: 0.5, Rect: [0, 0, 100, 50] });
  await writeText(writer, readComments(writer)[0].key, 'Ø5');
  const picture = valueAt(dictAt(dict, 'AP'), 'N');
  // The CMYK ink 0 1 1 0 turns into the red 1 0 0. Alignment 2 is to the right: "Ø5" is about 13.3
  // wide at size 10, so a start just above 84 ends some 2 points short of the edge at 100.
  expect(contentText([picture])).toMatch(/\/Opacity gs.*\n1 0 0 rg\n\/Text 10 Tf\n1 0 0 1 84\.\d+ 38 Tm/s);
  expect(picture instanceof PDFStream && picture.dict.toString()).toContain('/ca 0.5');
});

test('an edited callout keeps the head of its line', async () => {
  const writer = await reviewedDocument();
  const [{ dict }] = annotationsOf(writer);
  // `RD` keeps the left 100 points of the rectangle free for the line, which runs from its head at
  // 10, 25 to the edge of the text at 100, 25.
  setEntries(dict, { Rect: [0, 0, 200, 50], RD: [100, 0, 0, 0], CL: [10, 25, 100, 25], LE: PDFName.of('OpenArrow') });
  await writeText(writer, readComments(writer)[0].key, 'Ø5');
  const drawn = contentText([valueAt(dictAt(dict, 'AP'), 'N')]);
  // With a line width of 1 the corners of the head lie 9 along the line and 4.5 to either side: 10
  // + 9 = 19, and 25 ∓ 4.5 gives 20.5 and 29.5.
  expect(drawn).toContain('10 25 m\n100 25 l\n19 20.5 m\n10 25 l\n19 29.5 l\nS');
});

test('an edited dimension line, which has lost its picture, gets one with its heads and its words', async () => {
  const writer = await reviewedDocument();
  const entries = { Subtype: 'Line', L: [20, 20, 120, 20], LL: 10, LE: ['OpenArrow', 'None'], Cap: true };
  const line = writer.context.obj({ ...entries, Contents: PDFString.of('12.5') });
  writer.getPage(0).node.addAnnot(writer.context.register(line));
  await writeText(writer, readComments(writer).at(-1)?.key ?? '', '13.5');
  await drawBareComments(writer);
  const drawn = contentText([valueAt(dictAt(line, 'AP'), 'N')]);
  // Drawn in the plane of the line, whose start is 0, 0, and lifted by the `LL` of 10: the head
  // has its tip at 0, 10 and its corners at 10 ∓ 4.5. The hex string spells "13.5".
  expect(drawn).toMatch(/\n9\.0000 5\.5000 m 0\.0000 10\.0000 l 9\.0000 14\.5000 l S\n.*<31332E35> Tj/s);
});

test('a polyline has the ends that other viewers draw, filled where the comment says so', async () => {
  const writer = await createPdf();
  const entries = {
    Subtype: 'PolyLine',
    Vertices: [50, 50, 50, 90, 90, 90],
    LE: ['ClosedArrow', 'Butt'],
    IC: [1, 0, 0],
  };
  const line = writer.context.obj(entries);
  writer.addPage().node.addAnnot(writer.context.register(line));
  await drawBareComments(writer);
  // Drops fractions of zeros alone: 50.0000 becomes 50, while 54.5000 stays.
  const drawn = contentText([valueAt(dictAt(line, 'AP'), 'N')]).replace(/\.0+\b/g, '');
  // Each end is turned to the segment it sits on. The first goes upwards, so the arrow opens from
  // 50, 50 to y 59; the last is level, so its bar stands upright from 93 to 87. `b` closes, fills
  // and strokes.
  expect(drawn).toContain('\n1 0 0 rg\n54.5000 59 m 50 50 l 45.5000 59 l b\n90 93 m 90 87 l S');
});

test('what other viewers draw by themselves is given a picture', async () => {
  const writer = await createPdf();
  const { node } = writer.addPage();
  // None has a rectangle, points or words, so drawing must cope with all of them absent.
  const Annots = ['Text', 'FreeText', 'Stamp', 'Caret', 'Line', 'FileAttachment'].map((Subtype) => ({ Subtype }));
  setEntries(node, { Annots: writer.context.obj(Annots) });
  numberAnnotations(writer);
  await drawBareComments(writer);
  expect(annotationsOf(writer).filter(({ dict }) => !valueAt(dictAt(dict, 'AP'), 'N'))).toEqual([]);
});

test('a line in grey or in the inks of a printer has its colour on the page and in the list', async () => {
  const writer = await createPdf();
  // The count of numbers in `C` tells the colour space: one is grey, four are CMYK. Grey 0.5 is
  // 127.5 of 255, rounded to 128, which is 80 in hex.
  const lines = [[0.5], [0, 1, 1, 0]].map((C) => writer.context.obj({ Subtype: 'Line', L: [0, 0, 9, 0], C }));
  for (const line of lines) writer.addPage().node.addAnnot(writer.context.register(line));
  await drawBareComments(writer);
  expect(readComments(writer).map(({ color }) => color)).toEqual(['#808080', '#ff0000']);
  expect(contentText([valueAt(dictAt(lines[1], 'AP'), 'N')])).toContain('1.0000 0.0000 0.0000 RG');
});

test.each([
  ['with a lone carriage return', { Contents: PDFString.of('one\\rtwo\\r\\nthree') }, 'one\ntwo\nthree'],
  ['in UTF-8', { Contents: PDFHexString.of(Buffer.from('\uFEFFØ5 図').toString('hex')) }, 'Ø5 図'],
  [
    'as formatted text alone',
    { Contents: undefined, RC: PDFString.of('<body><p>5 &lt; <b>6</b></p>\n<p>&#xFC;</p></body>') },
    '5 < 6\nü',
  ],
])('a comment written %s reads right', async (_, entries, text) => {
  const writer = await reviewedDocument();
  // The first two cases leave the rich text "OLD rich" in place, so `Contents` has to come before
  // it. The third has no `Contents` and falls back on the rich text.
  setEntries(annotationsOf(writer)[0].dict, entries);
  expect(readComments(writer)[0].contents).toBe(text);
});

test.each([
  ['stays while the text fits', 'ab', [12, 85], ['ab'], 10, [12, 85]],
  ['of one line grows sideways', 'ab cd', [10, 90], ['ab cd'], 10, [25, 88.5]],
  ['of one line grows so far only', 'ab cd', [10, 90], ['ab ', 'cd'], 10, [10, 77], 1.25],
  ['of several lines grows downwards', 'ab cd ef', [10, 80], ['ab ', 'cd ', 'ef'], 10, [10, 65.5]],
  ['has smaller letters where the page ends', 'x'.repeat(22), [10, 85], ['x'.repeat(22)], 9, [99, 85]],
])('a text box %s', (_, text, [maxX, minY], lines, size, [right, bottom], stretch?: number) => {
  const page = { minX: 0, minY: 0, maxX: 100, maxY: 100 };
  // By this measure a letter is half its size wide: "ab cd" takes 25 at size 10, and 22 letters
  // take 110, too much for the page of 100, but 99 at size 9. A line is 1.15 sizes high, so two
  // end at 100 - 23 = 77.
  const layout = layOutText(text, 10, { minX: 0, minY, maxX, maxY: 100 }, page, (line) => line.length / 2, stretch);
  expect(layout).toMatchObject({ lines, size, area: { maxX: right, minY: bottom } });
});

test('the exports number the replies, and a formula stays text', async () => {
  const comments = readComments(await reviewedDocument());
  // Numbers follow the order of the document, not of the threads: the stray reply is #2 and
  // "first" is #3. The apostrophe before the equals sign keeps a spreadsheet from running the
  // formula.
  expect(commentsAsCsv(comments)).toContain(`\n4,1,Reply,"Ann",,Resolved,#1,"'=HYPERLINK(""x"")"\n`);
  expect(commentsAsText(comments)).toMatch(
    /\n\n#5 {2}Page 1 {2}Reply {2}Open\n {4}Unknown {4}\(reply to #3\)\n {4}answer to first\n$/,
  );
});
