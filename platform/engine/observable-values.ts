/** A record that reports each change of its values. */
export class ObservableValues<Fields extends object> {
  readonly #fields: Fields;
  readonly #changed: (name: keyof Fields) => void;

  constructor(fields: Fields, changed: (name: keyof Fields) => void) {
    this.#fields = { ...fields };
    this.#changed = changed;
  }

  get<Name extends keyof Fields>(name: Name): Fields[Name] {
    return this.#fields[name];
  }

  set<Name extends keyof Fields>(name: Name, value: Fields[Name]): void {
    if (isSame(this.#fields[name], value)) return;
    this.#fields[name] = value;
    this.#changed(name);
  }
}

/** Whether two values are equal: plain ones, or records of plain ones and of such records. */
export function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false;
  const entries = Object.entries(one);
  return (
    entries.length === Object.keys(other).length &&
    entries.every(([name, value]) => isSame(value, (other as Record<string, unknown>)[name]))
  );
}
