/**
 * Holds the ready-made formulas and the symbol buttons of the equation dialog, as plain data in
 * the notation that the parser reads. Formulas with backslash commands go through the raw tag,
 * because an ordinary template would turn the \f of \frac into a form feed and drop the backslash
 * of \sqrt. Each palette entry pairs the label of a button with the text it puts at the caret.
 */
const tex = String.raw;

/**
 * A new equation starts from the first entry, so its position matters. The formula itself is the
 * option's value in the template list, so two presets with the same formula could not be told
 * apart there.
 */
export const EQUATION_PRESETS = [
  { name: 'Quadratic Formula', formula: tex`x = \frac{-b ± \sqrt{b^2 - 4ac}}{2a}` },
  { name: "Ohm's Law & AC Impedance", formula: tex`Z = R + jX = \sqrt{R^2 + (ωL - \frac{1}{ωC})^2} ∠ θ` },
  { name: 'RC Transient Charging', formula: 'V(t) = V_0 · (1 - e^{-t / (R·C)})' },
  { name: 'Three-Phase Active Power', formula: tex`P = \sqrt{3} · V_L · I_L · cos(φ)` },
  { name: 'Op-Amp Closed-Loop Gain', formula: tex`A_v = \frac{V_{out}}{V_{in}} = -\frac{R_f}{R_{in}}` },
  { name: 'Shannon–Hartley Capacity', formula: tex`C = B · log_2(1 + \frac{S}{N})` },
  { name: 'Fourier Transform', formula: tex`F(ω) = \int_{-∞}^{∞} f(t) · e^{-jωt} dt` },
  { name: 'Gaussian Distribution', formula: tex`f(x) = \frac{1}{σ\sqrt{2π}} · e^{-\frac{(x - μ)^2}{2σ^2}}` },
  { name: 'Binomial Series Summation', formula: tex`(x + y)^n = \sum_{k=0}^{n} C(n,k) · x^{n-k} · y^k` },
  { name: 'Fundamental Derivative Limit', formula: tex`\frac{df}{dx} = lim_{Δx→0} \frac{f(x + Δx) - f(x)}{Δx}` },
  { name: 'Maxwell–Faraday Equation', formula: tex`∇ × E = -\frac{∂B}{∂t}` },
  {
    name: 'PCB Microstrip Impedance Z₀',
    formula: tex`Z_0 = \frac{87}{\sqrt{ε_r + 1.41}} · ln(\frac{5.98h}{0.8w + t})`,
  },
  { name: 'Thermal Junction Temp T_J', formula: 'T_J = T_A + P_D · (θ_{JC} + θ_{CA})' },
  { name: "Euler's Identity & Trig", formula: 'e^{jπ} + 1 = 0   |   sin^2(θ) + cos^2(θ) = 1' },
] as const;

export interface Palette {
  key: string;
  label: string;
  entries: readonly { label: string; text: string }[];
}

/**
 * Spreads by code point, so '≤≥' gives two entries, each its own label and text.
 */
const symbols = (characters: string) => [...characters].map((text) => ({ label: text, text }));

export const EQ_SYMBOL_TABS: readonly Palette[] = [
  {
    key: 'struct',
    label: '2D Structures (a/b, √, ∑, ∫)',
    entries: [
      { label: 'a/b Fraction', text: tex`\frac{a}{b}` },
      { label: '√x Radical', text: tex`\sqrt{x}` },
      { label: '∑ Summation', text: tex`\sum_{i=1}^{n}` },
      { label: '∫ Integral', text: tex`\int_{a}^{b}` },
      { label: 'x² Superscript', text: 'x^{2}' },
      { label: 'V₀ Subscript', text: 'V_{0}' },
      { label: 'lim Limit', text: 'lim_{x→0}' },
      { label: '∂y/∂x Partial', text: tex`\frac{∂y}{∂x}` },
    ],
  },
  { key: 'calc', label: 'Calculus & Operators', entries: symbols('∫∬∮∂∇Δ∑∏√∛∞±∓×÷·∠⊥∥°‰') },
  { key: 'greek', label: 'Greek Letters (α–Ω)', entries: symbols('αβγδεζηθλμνξπρστφχψωΓΔΘΛΠΣΦΨΩ') },
  { key: 'rel', label: 'Relations & Arrows', entries: symbols('=≠≈≡≤≥≪≫∝∼≅∈∉⊂⊆∪∩∀∃⇒⇔→↔') },
];
