/*
 * Works out the arithmetic in macro modifiers, such as `$1x2`. The text is cut into tokens, and
 * `sum`, `product` and `factor` call one another over a shared read position, so that products
 * bind tighter and equal operators run left to right. A failed reading sets a flag instead of
 * throwing, and the number at the start of the text is then used.
 */
import { parseDecimal } from '#core/numbers';

const TOKEN = /\$\d+|[\d.]+|\S/g;
const NUMBER = /^(\d+\.?\d*|\.\d+)$/;
const MAX_NESTING = 64;

const variableValue = (reference: string, variables: readonly number[]): number => {
  // `$1` is the first entry; `$0` and variables never set read as 0.
  const value = variables[Number(reference.slice(1)) - 1];
  return Number.isFinite(value) ? value : 0;
};

/** Recursive descent; nothing when the tokens are not one well-formed expression. */
function evaluateTokens(tokens: readonly string[], variables: readonly number[]): number | undefined {
  let position = 0;
  let wellFormed = true;

  const take = (token: string): boolean => {
    if (tokens[position] !== token) return false;
    position++;
    return true;
  };

  function factor(depth: number): number {
    // Bounds the recursion, so a long run of brackets or signs fails instead of overflowing the
    // stack.
    if (depth < MAX_NESTING) {
      if (take('+')) return factor(depth + 1);
      if (take('-')) return -factor(depth + 1);
      if (take('(')) {
        const value = sum(depth + 1);
        wellFormed &&= take(')');
        return value;
      }
      const token = tokens[position++] ?? '';
      if (/^\$\d/.test(token)) return variableValue(token, variables);
      if (NUMBER.test(token)) return Number(token);
    }
    wellFormed = false;
    return 0;
  }

  function product(depth: number): number {
    let value = factor(depth);
    for (;;) {
      if (take('*')) value *= factor(depth);
      else if (take('/')) value /= factor(depth);
      else return value;
    }
  }

  function sum(depth: number): number {
    let value = product(depth);
    for (;;) {
      if (take('+')) value += product(depth);
      else if (take('-')) value -= product(depth);
      else return value;
    }
  }

  const value = sum(0);
  // Leftover tokens make the reading fail: `2 3` stops after the 2, and the caller falls back to
  // the leading number.
  return wellFormed && position === tokens.length ? value : undefined;
}

/** Always finite. Gerber writes multiplication as "x"; what is not arithmetic counts as the number it begins with. */
export function evaluateExpression(expression: string, variables: readonly number[] = []): number {
  const text = expression.replace(/x/gi, '*');
  const value =
    evaluateTokens(text.match(TOKEN) ?? [], variables) ??
    parseDecimal(text.replace(/\$\d+/g, (reference) => String(variableValue(reference, variables))));
  return value !== undefined && Number.isFinite(value) ? value : 0;
}
