/*
 * Reads a formula into a tree of text, fractions, roots, big operators and scripts. The reader
 * consumes its string from the front, taking either the text up to the next structure or the
 * structure itself, whose arguments go to a new reader one level deeper. As each step shortens the
 * same string, the order of calls decides which characters belong to which part. No input is
 * rejected: unknown commands and stray braces stay text, and a missing argument gives an empty
 * list.
 */
import { normalizeLatexSymbols } from './symbols';

export interface BigOperator {
  type: 'bigop';
  sym: '∑' | '∫';
  sub: MathNode[] | null;
  sup: MathNode[] | null;
}

export interface Script {
  type: 'sup' | 'sub';
  body: MathNode[];
  /** Written as a group in braces, not as the one next character. */
  braced: boolean;
}

export type MathNode =
  | { type: 'text'; text: string }
  | { type: 'frac'; num: MathNode[]; den: MathNode[] }
  | { type: 'sqrt'; body: MathNode[] }
  | BigOperator
  | Script;

/** Far past anything legible. What lies deeper stays text, so that no formula can exhaust the stack. */
const MAX_DEPTH = 32;

const STRUCTURE = /\\(?:frac|sqrt|sum|int)|[\^_]/;

class FormulaReader {
  constructor(
    private rest: string,
    private readonly depth: number,
  ) {}

  nodes(): MathNode[] {
    const nodes: MathNode[] = [];
    while (this.rest) {
      // At depth 32 no structure is looked for, and the whole rest becomes one text node.
      const structure = this.depth < MAX_DEPTH ? STRUCTURE.exec(this.rest) : null;
      if (structure?.index === 0) nodes.push(this.structure(this.take(structure[0].length)));
      else nodes.push({ type: 'text', text: this.take(structure?.index ?? this.rest.length) });
    }
    return nodes;
  }

  private structure(command: string): MathNode {
    switch (command) {
      case '\\frac':
        // Properties are evaluated in the order written, so num must stand before den: \frac12
        // gives 1 over 2.
        return { type: 'frac', num: this.argumentAfterBlanks(), den: this.argumentAfterBlanks() };
      case '\\sqrt':
        return { type: 'sqrt', body: this.argumentAfterBlanks() };
      case '\\sum':
        return this.bigOperator('∑');
      case '\\int':
        return this.bigOperator('∫');
      default:
        // braced has to be read before argument() consumes the brace.
        return { type: command === '^' ? 'sup' : 'sub', braced: this.rest.startsWith('{'), body: this.argument() };
    }
  }

  private bigOperator(sym: BigOperator['sym']): BigOperator {
    const operator: BigOperator = { type: 'bigop', sym, sub: null, sup: null };
    // The limits may come in either order, and a repeated one replaces the earlier.
    while (/^[_^]/.test(this.rest)) {
      const limit = this.take(1) === '_' ? 'sub' : 'sup';
      operator[limit] = this.argument();
    }
    return operator;
  }

  private argumentAfterBlanks(): MathNode[] {
    this.rest = this.rest.trimStart();
    return this.argument();
  }

  private argument(): MathNode[] {
    // Destructuring takes a whole code point, so a surrogate pair is not split.
    const [first = ''] = this.rest;
    const text = first === '{' ? this.group() : this.take(first.length);
    return new FormulaReader(text, this.depth + 1).nodes();
  }

  /** The inside of a pair of braces; one that is never closed takes the rest. */
  private group(): string {
    // For {a{b}c}d the count goes 1, 2, 1, 0, so a{b}c is returned and d is left to read.
    let open = 0;
    for (const brace of this.rest.matchAll(/[{}]/g)) {
      open += brace[0] === '{' ? 1 : -1;
      if (open === 0) return this.take(brace.index + 1).slice(1, -1);
    }
    return this.take(this.rest.length).slice(1);
  }

  private take(length: number): string {
    const taken = this.rest.slice(0, length);
    this.rest = this.rest.slice(length);
    return taken;
  }
}

export const parseMathTokens = (formula: string): MathNode[] =>
  new FormulaReader(normalizeLatexSymbols(formula), 0).nodes();
