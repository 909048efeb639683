/** Function names, which are set upright. These have a command in TeX. */
const texFunctions = new Set(
  `arccos arcsin arctan cos cosh cot coth csc deg det dim exp gcd inf ker lg lim ln log max min sec sin sinh sup tan
  tanh`.split(/\s+/),
);
/** Function names of other languages. */
const otherFunctions = 'arccot arcctg arctg arcsen ctg sen tg ggT kgV mcd mcm pgcd ppcm'.split(' ');
const withLimits = new Set(['lim', 'max', 'min', 'sup', 'inf']);
const longestFirst = [...texFunctions, ...otherFunctions].sort((one, other) => other.length - one.length);

export interface FunctionName {
  readonly name: string;
  /** Whether an index is set below the name, as with lim, instead of beside it. */
  readonly hasLimits: boolean;
}

const found = new WeakMap<readonly unknown[], ReadonlyMap<number, FunctionName>>();

/** The function names in a line, by the offset at which each begins. */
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
