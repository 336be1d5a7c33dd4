/**
 * Replaces symbol words with their characters before parsing, and splits text into italic and
 * upright runs. A command is replaced only if its whole run of letters is a key: \pi2 gives π2,
 * while \pix stays, as do \frac and the other structures that the parser needs. Since the table is
 * a Map, a word such as \constructor finds nothing inherited.
 */
const LATEX_SYM_MAP: ReadonlyMap<string, string> = new Map(
  Object.entries({
    alpha: 'α',
    beta: 'β',
    gamma: 'γ',
    delta: 'δ',
    epsilon: 'ε',
    theta: 'θ',
    lambda: 'λ',
    mu: 'μ',
    pi: 'π',
    rho: 'ρ',
    sigma: 'σ',
    tau: 'τ',
    phi: 'φ',
    omega: 'ω',
    Delta: 'Δ',
    Sigma: '∑',
    Pi: '∏',
    Omega: 'Ω',
    infty: '∞',
    pm: '±',
    mp: '∓',
    times: '×',
    cdot: '·',
    div: '÷',
    leq: '≤',
    geq: '≥',
    neq: '≠',
    approx: '≈',
    equiv: '≡',
    partial: '∂',
    nabla: '∇',
    to: '→',
    rightarrow: '→',
    leftrightarrow: '↔',
    angle: '∠',
  }),
);

/** Writes the character for each symbol word, such as "\pi"; every other command stays. */
export const normalizeLatexSymbols = (text: string): string =>
  text.replace(/\\([A-Za-z]+)/g, (command, word: string) => LATEX_SYM_MAP.get(word) ?? command);

/**
 * The closing \b keeps cosx as four variables, and lets sinh match although sin is tried first.
 */
const MATH_FN_RE =
  /(?:sin|cos|tan|sec|csc|cot|arcsin|arccos|arctan|sinh|cosh|tanh|ln|log|exp|lim|max|min|det|sup|inf|mod|arg|deg|dim|ker|hom)\b/;
const FUNCTION_OR_CHARACTER = new RegExp(`(${MATH_FN_RE.source})|.`, 'gsu');
/**
 * Tested on one character at a time; what is not listed, such as Latin and small Greek letters,
 * turns italic.
 */
const UPRIGHT = /[\d\s.,+\-=/()[\]|<>!?:;±∓×·÷≤≥≠≈≡∝∼≅∈∉⊂⊆∪∩∀∃⇒⇔→↔∞°‰ΔΓΘΛΠΣΦΨΩ∑∏∫∬∮∂∇√∛]/;

export interface MathTextRun {
  text: string;
  italic: boolean;
}

/** Variables are italic; figures, operators and the names of functions are upright. */
export function tokenizeMathTextRuns(text: string): MathTextRun[] {
  const runs: MathTextRun[] = [];
  for (const [token, functionName] of text.matchAll(FUNCTION_OR_CHARACTER)) {
    const italic = !functionName && !UPRIGHT.test(token);
    const last = runs.at(-1);
    // A function name starts a new run, but upright characters after it join it: sin(x) gives
    // "sin(", "x" and ")".
    if (!functionName && last?.italic === italic) last.text += token;
    else runs.push({ text: token, italic });
  }
  return runs;
}
