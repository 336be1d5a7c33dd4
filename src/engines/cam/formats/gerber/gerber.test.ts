/*
 * Runs short Gerber texts through the reader and compares the commands, bounds, aperture tables
 * and passed-over statements that come out. Cases about options, foreign text or `parse` itself
 * build a `GerberParser` directly, while the others go through the `gerber` fixture. The second
 * group measures aperture macros by the size of their picture and calls the expression evaluator
 * on its own.
 */
import { describe, expect, it } from 'vitest';
import { gerber, roundedPad, TWO_PADS_AND_A_TRACK } from '../../fixtures/boards';
import type { CAMParseOptions } from '../parse-options';
import { evaluateExpression } from './macro-expression';
import { GerberParser } from './parser';

/**
 * Rounded to four decimals, because arc and scale arithmetic leaves tiny remainders. The `|| 0`
 * turns the -0 that comes from rounding, say, -0.00001 into 0, which `toEqual` would tell apart.
 */
const edges = ({ bounds }: GerberParser): number[] =>
  [bounds.minX, bounds.minY, bounds.maxX, bounds.maxY].map((edge) => Number(edge.toFixed(4)) || 0);

describe('Gerber reader', () => {
  it.each<[string, CAMParseOptions, number, number]>([
    ['X15000Y2500D03*', {}, 1.5, 0.25],
    ['X15000Y2500D03*', { defaultUnits: 'MM' }, 15, 2.5],
    ['%FSTAX24Y24*%X15Y-015D03*', {}, 15, -1.5],
    ['%FSLAX24Y24*%G04 5 X9*X1.5Y15D3*', {}, 1.5, 0.0015],
    ['%FSDAX23Y23*%X01500Y2D03*', {}, 1.5, 2],
    ['G04-X1Y1D03*X 15000 Y 2500 D03*', {}, 1.5, 0.25],
    ['G04 no star\n%FSLAX2\n3Y23*%X1500Y250D03*', {}, 1.5, 0.25],
    ['G91*X500D02*X500Y1\n00D03*', {}, 0.1, 0.01],
    ['%FSLIX36Y36*%X1D02*X15000D03*', { forceFormat: true }, 1.5, 0],
    ['%FSLIX36Y36*%X1D02*X15000D03*', { forceFormat: { coordType: true } }, 0.015, 0],
  ])('places the flash of %j with %j', (text, options, x, y) => {
    // An array in `toMatchObject` must match in length too, so each row also proves that moves and
    // G04 comments leave no command. With trailing zeros left out and 2.4 digits, X15 is filled up
    // to 150000 and reads 15, while Y-015 becomes -015000 and reads -1.5.
    expect(new GerberParser(text, options).parse().commands).toMatchObject([{ op: 'FLASH', x, y }]);
  });

  it.each(['', '%PDF-1.7\nX1*', 'PK\u0003\u0004X1*', 'X1*\0', 'G04 only a comment*', 'Read me * X10 first'])(
    'refuses %j',
    (text) => {
      expect(() => new GerberParser(text).parse()).toThrow(
        'Invalid or corrupt Gerber RS-274X format. Please provide a valid RS-274X or RS-274D layer.',
      );
    },
  );

  it('reads foreign text as an empty layer when asked to', () => {
    const layer = new GerberParser('%PDF-1.7%\nX1*', { allowEmpty: true }).parse();
    expect([layer.commands, edges(layer)]).toEqual([[], [0, 0, 1, 1]]);
  });

  it('tells of the statements that it does not apply, unless they are neutral', () => {
    // D99 is selected but plots nothing, so its guessed size earns no note.
    expect(gerber('%IR0*IPPOS*OFA0.00000B0.00000*MIA0B0*SFA1.00000B1.0*ASAXBY*%D99*').passedOver.size).toBe(0);
    const changing = ['%IR90', '%IPNEG', '%OFA0B-0.05', '%MIA1B0', '%SFA1B1.5', '%SFA10B10', '%ASAYBX', '%ABD12'];
    expect([...gerber(`${changing.join('*%')}*%%AB*%D12*X0Y0D03*`).passedOver]).toEqual([
      ...changing,
      'aperture sizes not in the file',
    ]);
  });

  it('tells of a rectangular hole, and keeps apart two macros in one block', () => {
    const layer = gerber(
      '%AMBIG*1,1,0.5,0,0*AMSMALL*1,1,0.1,0,0*%%ADD10SMALL*%%ADD11C,0.2X0.1X0.05*%%ADD12R,1X1X0.1*%',
    );
    expect(layer.apertures.get(10)?.params).toEqual([0.1, 0.1]);
    expect([...layer.passedOver]).toEqual(['the rectangular hole of %ADD11C,0.2X0.1X0.05']);
  });

  it('tells of a damaged operation, but not of comments and prose', () => {
    expect([...gerber('G04 X1Y1D01*Plot of X1*X10#0Y5D01*x1y1d03*').passedOver]).toEqual(['X10#0Y5D01', 'x1y1d03']);
  });

  it('tabulates apertures with their use, also one that was never defined', () => {
    expect(gerber(`${TWO_PADS_AND_A_TRACK}%ADD13P,0.1X6X30*%G54D15*D03*`).getApertureTable()).toMatchObject([
      { dCode: 'D10', widthMils: 12, widthMM: 0.305, draws: 1, flashes: 0 },
      { dCode: 'D11', shape: 'Circle', flashes: 1 },
      { dCode: 'D12', shape: 'Rectangle', widthMils: 75, heightMils: 75 },
      { dCode: 'D13', shape: 'Polygon', heightMils: 100 },
      { dCode: 'D15', widthMils: 10, flashes: 1 },
    ]);
  });

  it.each([
    ['a full circle', 'G75*X1.0Y0D02*G02X1.0Y0I-1.0J0D01*', [-1.01, -1.01, 1.01, 1.01]],
    ['a clockwise half', 'G75*X-1.0Y0D02*G02X1.0I1.0D01*', [-1.01, -0.01, 1.01, 1.01]],
    ['a single-quadrant arc whose centres tie', 'G74*X-0.6Y0D02*G02X0.6I0.6J0.8D01*', [-0.61, -0.01, 0.61, 0.21]],
    ['an arc with unsigned offsets and no mode', 'X1.0Y0D02*G03X0Y1.0I1.0D01*', [-0.01, -0.01, 1.01, 1.01]],
    ['a block repeated one way', '%SRY3J0.5*%X0Y0D03*%SR*%', [-0.01, -0.01, 0.01, 1.01]],
    ['a scaled pad', '%ADD11R,0.05X0.02*%%LS2*%D11*X1.0Y1.0D03*', [0.95, 0.95, 1.05, 1.05]],
    ['a repeated block', '%SRX2Y3I1.0J0.5*%X0Y0D03*%SR*%', [-0.01, -0.01, 1.01, 1.01]],
  ])('bounds %s', (_, body, expected) => {
    // The scaled pad is 0.1 by 0.04, yet its bounds are 0.1 both ways, since a flash is given a
    // square of its longer side. The tied arc has centres at (0, 0.8) and (0, -0.8), both of
    // radius 1; clockwise, only the lower one stays within a quarter turn, so the top is 0.2 plus
    // half the pen.
    expect(edges(gerber(`%ADD10C,0.02*%D10*${body}`))).toEqual(expected);
  });

  it('collects the contours of a region and follows a large arc closely', () => {
    const [region] = gerber('G36*X0Y0D02*X1.0D01*Y1.0*X9.0D02*X50.0Y0D02*G03I-50.0D01*G37*', 'MM').commands;
    const [triangle, round] = region.op === 'REGION' ? region.contours : [];
    expect(triangle).toHaveLength(3);
    // The midpoint of the first chord is where it strays furthest from the circle of radius 50,
    // here by less than 0.002.
    expect(Math.hypot(round[0].x + round[1].x, round[0].y + round[1].y) / 2).toBeGreaterThan(49.998);
  });

  it('repeats a block that is left open, and refuses one that would fill the memory', () => {
    const layer = gerber('%ADD10C,0.02*%D10*%SRX2Y3I1.0J0.5*%X0Y0D03*');
    // The flash is counted when it is read, before the block is copied to its six places.
    expect([layer.commands.length, layer.apertures.get(10)?.flashes]).toEqual([6, 1]);
    expect(() => gerber('%SRX100000Y100000I1J1*%X0Y0D03*')).toThrow('Corrupt Gerber coordinate stream');
  });
});

describe('aperture macros', () => {
  it.each([
    ['a rounded rectangle', roundedPad(0.6), 1.95, 0.6],
    ['a turned rectangle', '%AMM*21,1,1.5,0.7,0,0,90*%%ADD10M*%', 0.7, 1.5],
    ['an octagon', '%AMOC8*5,1,8,0,0,1.08239X$1,22.5*%%ADD10OC8,2*%', 2, 2],
    ['a thermal', '%AMM*7,3,0,1,0.8,0.6,0*%%ADD10M*%', 0.8, 0.8],
    ['a cut-out larger than the pad', '%AMM*$3=$1x2*1,1,$3,0,0*21,0,9,0.1,0,0,0*%%ADD10M,0.25*%', 0.5, 0.5],
    ['an outline of 200 points', `%AMM*4,1,200,${'0,0,'.repeat(198)}2,0,2,1,0,0,90*%%ADD10M*%`, 1, 2],
    ['a macro never defined', '%ADD10SLOT_PAD,0.07X0.03*%', 0.07, 0.03],
  ])('sizes %s by its picture', (_, body, width, height) => {
    const sizes = [width, height].map((size) => expect.closeTo(size, 4));
    // The thermal is 0.8 wide and not 1: its gap of 0.6 removes all within 0.3 of the axes, and at
    // y = 0.3 a circle of radius 0.5 reaches x = 0.4.
    expect(gerber(body, 'MM').apertures.get(10)?.params).toEqual(sizes);
  });

  it.each([
    ['($1+0.5)/2', 0.75],
    ['$1-$2', 1.5],
    ['1+2x-3', -5],
    ['8/2/2', 2],
    ['1/0', 0],
    ['1.5mm', 1.5],
    ['2 3', 2],
    ['$0+$9', 0],
    ['alert(1)', 0],
  ])('evaluates %s', (expression, value) => {
    expect(evaluateExpression(expression, [1, -0.5])).toBe(value);
  });
});
