import { expect, test } from 'vitest';
import { pdfPageTexts } from '#tests/pdf-text';
import type { DefectRecord, DefectStatus } from '../../checklist/record';
import { defect } from '../../fixtures/defects';
import type { AuditContent, AuditedPage } from './content';
import { writeAuditReport } from './write';

const LOCATION = '10000.0×5000.0 mil @ (20000, 30000) mil';

function page(n: number, details: Partial<DefectRecord>[], rest: Partial<AuditedPage> = {}): AuditedPage {
  const defects = details.map((detail, index) => ({ ...defect({ id: index + 1, ...detail }), location: LOCATION }));
  return { n, title: `Page ${n}`, problem: null, hiddenFlags: 0, defects, ...rest };
}

const having = (...statuses: DefectStatus[]) => statuses.map((status) => ({ status }));

async function report(pages: AuditedPage[], rest: Partial<AuditContent> = {}): Promise<string[]> {
  const bytes = await writeAuditReport({
    version: '1.1.0',
    names: { A: 'a.pdf', B: 'b.pdf' },
    madeAt: new Date(0),
    reviewer: 'Müller',
    isMetric: false,
    ipcClass: 'class2',
    parameters: { dpi: 300, lowestDpi: 170, tol: 40, minpx: 2, edge: 0, dx: 0, dy: 0, skew: 0 },
    conditions: [],
    files: [],
    fingerprint: '0123456789ABCDEF',
    pages,
    exclusions: [],
    markups: [],
    alerts: [],
    ...rest,
  });
  return (await pdfPageTexts(bytes)).map((text) => text.replace(/\s+/g, ' '));
}

const DISPOSITIONS: Record<string, string> = {
  'APPROVED FOR FAB': 'APPROVED & VERIFIED FOR RELEASE',
  'REJECTED (REVISE)': 'REJECTED / FLAGGED FOR ENGINEERING REVISION',
  'PENDING REVIEW': 'IN ENGINEERING REVIEW',
};

test.each<[string, AuditedPage[], string, string]>([
  ['every difference is cleared', [page(1, having('Approved', 'Ignored'))], 'Approved: 1', 'APPROVED FOR FAB'],
  ['nothing differs', [page(1, [])], 'No differences or defects detected', 'APPROVED FOR FAB'],
  ['a later page is flagged', [page(1, []), page(3, having('Flagged'))], 'Page 3 #1', 'REJECTED (REVISE)'],
  ['a later page is open', [page(1, having('Approved')), page(2, having('Open'))], 'Open: 1', 'PENDING REVIEW'],
  [
    'a page failed',
    [page(1, []), page(2, [], { problem: 'out of memory' })],
    'Page 2 was not compared',
    'PENDING REVIEW',
  ],
  [
    'a flag is hidden',
    [page(1, having('Approved'), { hiddenFlags: 1 })],
    'hide 1 flagged difference',
    'PENDING REVIEW',
  ],
  [
    'a sheet is stamped REJECTED, and then with its fingerprint',
    [page(1, having('Approved')), page(2, [], { stamps: ['APPROVED', 'REJECTED', 'FOR REVIEW ONLY'] })],
    'Page 2 is stamped REJECTED.',
    'REJECTED (REVISE)',
  ],
  [
    'a sheet is to be submitted again',
    [page(1, [], { stamps: ['REVISED & RESUBMIT'] })],
    'Page 1 is stamped REVISED & RESUBMIT.',
    'PENDING REVIEW',
  ],
  [
    'a rejected sheet is stamped APPROVED',
    [page(1, [], { stamps: ['REJECTED', 'APPROVED'] })],
    'No differences',
    'APPROVED FOR FAB',
  ],
])('when %s', async (_, pages, statement, finalStatus) => {
  const [text] = await report(pages);
  expect(text).toContain(statement);
  expect(text).toContain(`DISPOSITION: ${DISPOSITIONS[finalStatus]}`);
  expect(text).toContain(`Final Audit Status: ${finalStatus}`);
  expect(text).not.toContain('3A');
  expect(text.includes('match within tolerance')).toBe(statement.startsWith('No differences'));
});

test('a long report loses no row, number or condition, and says what it leaves out', async () => {
  const note = 'Accept the moved Ø5 −0.2 hole only if the bracket is redrilled and the gauge passes';
  const alerts = Array.from({ length: 40 }, (_, index) => ({ description: `gap ${index + 1}` }));
  const error = { category: 'ANNULAR_RING', severity: 'Error', description: 'breakout' };
  const texts = await report([page(2, Array(60).fill({ note }))], { alerts: [...alerts, error] });
  const whole = texts.join(' ');
  expect(whole.split('10000.0x5000.0 mil @ (20000, 30000) mil')).toHaveLength(61);
  expect(whole.split(note.replace('−', '-'))).toHaveLength(61);
  expect(texts[0]).toContain('Large sheets compared at 170 dpi');
  expect(texts[1]).toMatch(/\(CONTINUED\).*REVIEWER NOTES Page 2 #/);
  expect(whole).toMatch(/Rule Alerts \(41\).*#25 \[DFM\] gap 25 .*and 16 more.*1 x \[ANNULAR_RING\] Error/);
  expect(texts.at(-1)).toMatch(new RegExp(`Lead Review Engineer: Müller.*Page ${texts.length} of ${texts.length}`));
});

test('an approval names all that was left out, however long the list', async () => {
  const layers = Array.from({ length: 600 }, (_, index) => `LAYER_${index + 1}`).join(', ');
  const texts = await report([page(1, having('Approved'))], { exclusions: [layers], files: [layers] });
  expect(texts[0]).toMatch(/DISPOSITION: APPROVED & VERIFIED FOR RELEASE.*see section 3A.*3A\. Left Out/);
  expect(texts.join().match(/LAYER_\d+/g)).toHaveLength(1200);
  expect(texts.at(-1)).toContain('APPROVED FOR FAB Not everything was compared');
});
