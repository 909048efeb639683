/** Words that stand upright. TeX has names for these. */
const texFunctions = new Set(
  `arccos arcsin arctan cos cosh cot coth csc deg det dim exp gcd inf ker lg lim ln log max min sec sin sinh sup tan
  tanh`.split(/\s+/),
);
/** These are usual in other languages. */
const otherFunctions = 'arccot arcctg arctg arcsen ctg sen tg ggT kgV mcd mcm pgcd ppcm'.split(' ');
const withLimits = new Set(['lim', 'max', 'min', 'sup', 'inf']);
const longestFirst = [...texFunctions, ...otherFunctions].sort((one, other) => other.length - one.length);

export interface FunctionName {
  readonly name: string;
  /** What is below it belongs under its middle. */
  readonly hasLimits: boolean;
}

const found = new WeakMap<readonly unknown[], ReadonlyMap<number, FunctionName>>();

/** The functions whose names stand in a line, each by the place where it begins. */
export function functionsOf(line: readonly unknown[]): ReadonlyMap<number, FunctionName> {
  const known = found.get(line);
  if (known) return known;
  const functions = new Map<number, FunctionName>();
  for (let at = 0; at < line.length; at++) {
    const name = longestFirst.find((each) => [...each].every((letter, index) => line[at + index] === letter));
    if (name === undefined) continue;
    functions.set(at, { name, hasLimits: withLimits.has(name) });
    at += name.length - 1;
  }
  found.set(line, functions);
  return functions;
}

export function isFunction(name: string): boolean {
  return longestFirst.includes(name);
}

export function texOfFunction(name: string): string {
  return texFunctions.has(name) ? `\\${name}` : `\\operatorname{${name}}`;
}
