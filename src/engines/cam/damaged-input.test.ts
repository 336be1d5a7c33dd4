/*
 * Feeds randomly damaged Gerber, drill and netlist files through parsing, comparison and PDF
 * drawing. Each run applies a few edits in turn to a sound file. It passes if parsing stops with
 * one of the two accepted messages, or if everything after parsing succeeds and yields only
 * numbers a PDF can hold.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import { messageOf } from '#core/errors';
import { pageOperators } from './draw/pdf-page';
import { settingsOf } from './draw/pdf-request';
import { gerber, gerberText, roundedPad, TWO_PADS_AND_A_TRACK, testPoint } from './fixtures/boards';
import { CAMCompare, CAMJobStack, GerberParser } from './index';

const FILES = {
  'a.gtl': gerberText(`${TWO_PADS_AND_A_TRACK}${roundedPad(0.6)}X1D03*%AMT*7,0,0,2,1,(1+$1)x0.1,45*5,0,6,0,0,1,0*%
    %ADD13T,1*%%ADD14P,1X6X30X0.2*%%ADD15O,1X2*%%SRX2Y2I1J1*%%LR30*%D13*D03*D14*D03*D15*X5D01*
    G74*G02X9Y4I4D01*G36*G75*G03I50D01*G37*%SR*%`),
  'a.drl': 'M48\n;FORMAT=2:4\nINCH,LZ\nT1C0.03\n%\nT1\nX01Y01\nR3X001\nX1G85Y2\nG00X1\nM15\nG02X02Y01A01\nM16\nM30',
  'a.ipc': ['P  UNITS CUST 0', testPoint('A', 'U1', '1', 10), testPoint('B', 'U1', '2', 20), '999'].join('\n'),
};

/**
 * The inserts are single syntax characters, nothing, or extremes: 400 nines overflow to Infinity
 * as a number, and 9000 brackets strain anything that nests.
 */
const edit = fc.record({
  at: fc.nat(),
  cut: fc.oneof(fc.nat(3), fc.nat(2000)),
  insert: fc.constantFrom(...'%*,.-X0$(\n\0', '', '9'.repeat(400), '1e308', '('.repeat(9000)),
});

it.each(Object.entries(FILES))(
  'a damaged %s is read, checked and drawn, or refused with a stated message',
  (name, intact) => {
    const copper = gerber(TWO_PADS_AND_A_TRACK);
    const survives = fc.property(fc.array(edit, { minLength: 1, maxLength: 4 }), (edits) => {
      const text = edits.reduce((sofar, { at, cut, insert }) => {
        // The remainder keeps the edit inside the current text, whose length changes with each
        // edit; the extra 1 allows appending at the end.
        const start = at % (sofar.length + 1);
        return sofar.slice(0, start) + insert + sofar.slice(start + cut);
      }, intact);
      const entry = CAMJobStack.createLayerEntry({ name, text });
      try {
        if (name === 'a.gtl') new GerberParser(text).parse();
        CAMJobStack.parseLayerEntry(entry);
      } catch (error) {
        // Any other message, such as that of a stray TypeError, fails the test.
        expect(messageOf(error)).toMatch(
          /^(Invalid or corrupt Gerber RS-274X format|Corrupt Gerber coordinate stream)/,
        );
        return;
      }
      new CAMCompare().compare(copper, entry.parsedGbr, { drillB: entry.parsedDrl, ipcB: entry.parsedIPC });
      // PDF syntax has no exponents, so a number printed as 1e-7 would corrupt the page.
      expect(pageOperators({ title: '', layers: [entry] }, settingsOf({}), (pad) => pad)).not.toMatch(
        /NaN|Infinity|\de[+-]/,
      );
    });
    fc.assert(survives, { seed: 356, numRuns: 300 });
  },
);
