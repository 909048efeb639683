import { isRecord } from '#common';
/**
 * Rules for records that come from outside and may be old, incomplete or damaged. A rule returns a valid value
 * unchanged. Otherwise it reports the value's position and returns a replacement. One table thus defines the shape of a
 * record and its repair:
 *
 *     record({ showSeconds: flag(true), color: oneOf(colors, colors[0]), x: optional(number(50)) }, () => defaults)
 */
export type Rule<Value> = (value: unknown, place: FieldPath) => Value;

/** The replacement for a wrong value, or a function that derives it from that value. */
export type Fallback<Value> = Value | ((wrong: unknown) => Value);

export interface Repaired<Value> {
  data: Value;
  /** "updated" if something was wrong. Then the caller should store the repaired record. */
  status: 'unchanged' | 'updated';
}

/**
 * Applies a rule. Never throws. Logs the positions of wrong values, but not the values, which may contain pupils'
 * names.
 */
export function repairBy<Value>(rule: Rule<Value>, value: unknown): Repaired<Value> {
  const problems: string[] = [];
  const data = rule(value, new FieldPath('', problems));
  if (problems.length === 0) return { data, status: 'unchanged' };
  console.log(`Repaired in the stored settings: ${problems.join(', ')}`);
  return { data, status: 'updated' };
}

/** Position of a value in the record. */
export class FieldPath {
  readonly #path: string;
  readonly #problems: string[];

  constructor(path: string, problems: string[]) {
    this.#path = path;
    this.#problems = problems;
  }

  at(key: string | number): FieldPath {
    return new FieldPath(this.#path ? `${this.#path}.${key}` : `${key}`, this.#problems);
  }

  report(): void {
    this.#problems.push(this.#path || 'the whole record');
  }
}

/** Keeps a wrong value that does no harm. */
export function keepValue<Value>(wrong: unknown): Value {
  return wrong as Value;
}

export function satisfying<Value>(test: (value: unknown) => boolean, otherwise: Fallback<Value>): Rule<Value> {
  return (value, place) => {
    if (test(value)) return value as Value;
    place.report();
    return otherwise instanceof Function ? otherwise(value) : otherwise;
  };
}

export function flag(otherwise: Fallback<boolean>): Rule<boolean> {
  return satisfying((value) => typeof value === 'boolean', otherwise);
}

export function number(otherwise: Fallback<number>): Rule<number> {
  return satisfying(Number.isFinite, otherwise);
}

export function integer(min: number, max: number, otherwise: Fallback<number>): Rule<number> {
  return satisfying((value) => Number.isInteger(value) && min <= Number(value) && Number(value) <= max, otherwise);
}

export function anyText(otherwise: Fallback<string>): Rule<string> {
  return satisfying((value) => typeof value === 'string', otherwise);
}

/** An empty text is invalid. */
export function text(otherwise: Fallback<string>): Rule<string> {
  return satisfying((value) => typeof value === 'string' && value !== '', otherwise);
}

export function oneOf<Value>(values: readonly Value[], otherwise: Fallback<Value>): Rule<Value> {
  return satisfying((value) => values.includes(value as Value), otherwise);
}

/** Allows a value to be missing. */
export function optional<Value>(rule: Rule<Value>): Rule<Value | undefined> {
  return (value, place) => (value === undefined ? undefined : rule(value, place));
}

/** Keeps fields that have no rule. */
export function record<Value extends object>(
  rules: { readonly [Key in keyof Value]-?: Rule<Value[Key]> },
  otherwise: Fallback<Value>,
): Rule<Value> {
  const isRight = satisfying(isRecord, otherwise);
  return (value, place) => {
    const checked = isRight(value, place);
    if (checked !== value) return checked;
    const repaired = { ...checked };
    for (const key of Object.keys(rules) as (keyof Value & string)[]) {
      const field = rules[key](checked[key], place.at(key));
      if (field !== undefined || key in checked) repaired[key] = field;
    }
    return repaired;
  };
}

/** Checks every entry by its own rule, which may depend on its position. Doesn't limit the number of entries. */
export function list<Item>(itemAt: (position: number) => Rule<Item>, otherwise: Fallback<Item[]>): Rule<Item[]> {
  const isRight = satisfying(Array.isArray, otherwise);
  return (value, place) => {
    const checked = isRight(value, place);
    return checked === value ? checked.map((item, position) => itemAt(position)(item, place.at(position))) : checked;
  };
}

export { isRecord };
