/*
 * Flattens a parsed formula into one line of Unicode text. nodeText and plainText call each other
 * down the tree, and parentheses keep the grouping that the layout showed, so \frac{a+b}{c}
 * becomes (a+b)/(c).
 */
import { SUB_DIGITS, SUP_DIGITS } from '../../text/formatting/transforms';
import { type BigOperator, type MathNode, parseMathTokens, type Script } from './parse';

const SCRIPTS = {
  sup: { sign: '^', forms: SUP_DIGITS },
  sub: { sign: '_', forms: SUB_DIGITS },
};

/** Raising only some characters of a group would say something else, so it is all of them or none. */
function scriptText({ type, body, braced }: Script): string {
  const { sign, forms } = SCRIPTS[type];
  const text = plainText(body);
  // An unbraced θ keeps its sign without a lookup, and so does a script with nothing after it: x^
  // stays x^.
  if (!braced && !/^[0-9a-zA-Z+-]$/.test(text)) return sign + text;
  const small = [...text].map((character) => forms.get(character));
  // Also true for an empty group, so x^{} becomes just x.
  if (small.every(Boolean)) return small.join('');
  return braced ? `${sign}(${text})` : sign + text;
}

function operatorText({ sym, sub, sup }: BigOperator): string {
  // \sum_{i=1}^{n} becomes ∑[i=1..n].
  if (sub && sup) return `${sym}[${plainText(sub)}..${plainText(sup)}]`;
  const limit = sub ?? sup;
  // A lone limit counts as braced, so that one without small forms is set in parentheses after its
  // sign.
  return limit ? sym + scriptText({ type: sub ? 'sub' : 'sup', body: limit, braced: true }) : sym;
}

function nodeText(node: MathNode): string {
  switch (node.type) {
    case 'text':
      return node.text;
    case 'frac':
      return `(${plainText(node.num)})/(${plainText(node.den)})`;
    case 'sqrt':
      return `√(${plainText(node.body)})`;
    case 'bigop':
      return operatorText(node);
    case 'sup':
    case 'sub':
      return scriptText(node);
  }
}

const plainText = (nodes: readonly MathNode[]): string => nodes.map(nodeText).join('');

/** The formula as one line of ordinary text. */
export const exprToPlainUnicode = (formula: string): string => plainText(parseMathTokens(formula));
