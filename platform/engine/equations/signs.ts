/** How a symbol behaves between its neighbours. */
export type SignClass = 'letter' | 'digit' | 'plain' | 'operator' | 'relation' | 'arrow' | 'large' | 'integral' | Mark;
type Mark = 'open' | 'close' | 'bar' | 'separator' | 'prime' | 'space' | 'unread';

/** Symbols that have a name in TeX, each followed by its name. Alternative names are in `otherNames`. */
const named: Readonly<Partial<Record<SignClass, string>>> = {
  letter: `
    α alpha β beta γ gamma δ delta ϵ epsilon ε varepsilon ζ zeta η eta θ theta ϑ vartheta ι iota κ kappa λ lambda μ mu
    ν nu ξ xi π pi ϖ varpi ρ rho ϱ varrho σ sigma ς varsigma τ tau υ upsilon ϕ phi φ varphi χ chi ψ psi ω omega
    Γ Gamma Δ Delta Θ Theta Λ Lambda Ξ Xi Π Pi Σ Sigma Υ Upsilon Φ Phi Ψ Psi Ω Omega ℓ ell`,
  plain: `
    ∞ infty ∂ partial ∇ nabla ∅ emptyset ∀ forall ∃ exists ∄ nexists ¬ neg ∠ angle ∡ measuredangle △ triangle □ square
    ° degree ℏ hbar ℜ Re ℑ Im ℵ aleph … ldots ⋯ cdots ⋮ vdots ⋱ ddots ⊤ top ℝ R ℕ N ℤ Z ℚ Q ℂ C ℙ P
    % % $ $ # # & & _ _ € euro £ pounds`,
  operator: `
    ± pm ∓ mp × times ÷ div ⋅ cdot ∗ ast ∘ circ ∙ bullet ∪ cup ∩ cap ∖ setminus ∧ wedge ∨ vee ⊕ oplus ⊖ ominus ⊗ otimes
    ⊙ odot ⋆ star`,
  relation: `
    ≤ leq ≥ geq ≠ neq ≈ approx ≡ equiv ∼ sim ≃ simeq ≅ cong ∝ propto ≪ ll ≫ gg ∈ in ∉ notin ∋ ni ⊂ subset ⊃ supset
    ⊆ subseteq ⊇ supseteq ⊄ nsubset ∥ parallel ∦ nparallel ⊥ perp ∣ mid ∤ nmid ≔ coloneqq ≙ wedgeq ⊢ vdash ⊨ models`,
  arrow: `
    → rightarrow ← leftarrow ↔ leftrightarrow ⇒ Rightarrow ⇐ Leftarrow ⇔ Leftrightarrow ↦ mapsto ↑ uparrow ↓ downarrow
    ⇌ rightleftharpoons ⟶ longrightarrow ⟹ Longrightarrow ⟺ Longleftrightarrow ↗ nearrow ↘ searrow`,
  large: '∑ sum ∏ prod ∐ coprod ⋃ bigcup ⋂ bigcap ⋁ bigvee ⋀ bigwedge ⨁ bigoplus ⨂ bigotimes',
  integral: '∫ int ∬ iint ∭ iiint ∮ oint',
  open: '{ { ⟨ langle ⌊ lfloor ⌈ lceil',
  close: '} } ⟩ rangle ⌋ rfloor ⌉ rceil',
  bar: '‖ |',
  prime: '′ prime',
};

const otherNames = `
  ≤ le ≥ ge ≠ ne → to ← gets ⇒ implies ⇐ impliedby ⇔ iff … dots ∅ varnothing ¬ lnot ∧ land ∨ lor ‖ Vert ‖ lVert ‖ rVert
  | vert | lvert | rvert { lbrace } rbrace ∋ owns ⋅ centerdot ∗ * ⋯ dotsb ⋯ dotsm … dotsc … dotso ℏ hslash ⊥ bot`;

/** Symbols without a name. Any symbol that is in neither list is a letter or plain. */
const unnamed: Readonly<Partial<Record<SignClass, string>>> = {
  operator: '+ − / *',
  relation: '= < > :',
  open: '( [',
  close: ') ]',
  bar: '|',
  separator: ', ;',
};

/** TeX for a decimal comma, which has no space after it. */
export const decimalComma = '{,}';

/** Marks the rest of a TeX text that is too long to be parsed. It is kept unchanged. */
const rest = '\\…';
export const restSign = (tex: string) => rest + tex;
export const isRest = (sign: string) => sign.startsWith(rest);

/** Whether a symbol is an unknown TeX command. */
const isUnread = (sign: string) => sign.length > 1 && sign.startsWith('\\');

/** Spaces from narrow to wide, each with its TeX command. */
const spaces: Readonly<Record<string, string>> = { '\u2009': ',', ' ': ' ', '\u2003': 'quad' };

const pairs = (table: string) => {
  const words = table.trim().split(/\s+/);
  return words.flatMap((word, at) => (at % 2 === 0 ? [[word, words[at + 1]!] as const] : []));
};

const classes = new Map<string, SignClass>();
const names = new Map<string, string>();
for (const [sort, table] of Object.entries(named)) {
  for (const [sign, name] of pairs(table)) {
    classes.set(sign, sort as SignClass);
    names.set(sign, name);
  }
}
for (const [sort, signs] of Object.entries(unnamed)) {
  for (const sign of signs.split(' ')) classes.set(sign, sort as SignClass);
}
for (const [sign, name] of Object.entries(spaces)) {
  classes.set(sign, 'space');
  names.set(sign, name);
}
classes.set(decimalComma, 'digit');

const signs = new Map<string, string>();
for (const [sign, name] of [...pairs(otherNames), ...names]) signs.set(name, sign);
// Double-struck letters, written as `\mathbb{R}`.
const blackboard = 'ℝℕℤℚℂℙ';
for (const sign of blackboard) signs.delete(names.get(sign)!);

export function classOf(sign: string): SignClass {
  const known = classes.get(sign);
  if (known) return known;
  if (isUnread(sign)) return 'unread';
  if (/^\p{Nd}$|^\.$/u.test(sign)) return 'digit';
  return /^\p{L}/u.test(sign) ? 'letter' : 'plain';
}

/** The symbol for a TeX name without its backslash. */
export function signNamed(name: string): string | undefined {
  return signs.get(name);
}

/** The TeX for a symbol. */
export function texOfSign(sign: string): string {
  if (isRest(sign)) return sign.slice(rest.length);
  if (blackboard.includes(sign)) return `\\mathbb{${names.get(sign)}}`;
  const name = names.get(sign);
  return signsInTex[sign] ?? (name === undefined ? sign : `\\${name}`);
}

export function blackboardSign(letter: string): string | undefined {
  return [...blackboard].find((sign) => names.get(sign) === letter);
}

/** Symbols that have another meaning in TeX. */
const signsInTex: Readonly<Record<string, string>> = {
  '\\': '\\backslash',
  '~': '\\sim',
  '^': '\\wedge',
  '*': '\\ast',
  '−': '-',
  '′': "'",
};
