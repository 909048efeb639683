/** One value of a module's state. */
export interface Field<Source, Value> {
  /** Returns undefined if the engine has no such object. */
  read(source: Source): Value | undefined;
  /** The value of the property if `read` returns undefined. */
  readonly fallback: Value;
  /** The value in the previous state that the host gets with the first one. */
  readonly initial: Value;
}

/** A field that the host can set. */
export interface WritableField<Source, Value> extends Field<Source, Value> {
  write(source: Source, value: Value): void;
}

/** A field that the engine doesn't have. The module's own store keeps it. */
export interface KeptField<Value> {
  readonly initial: Value;
}

export function kept<Value>(initial: Value): KeptField<Value> {
  return { initial };
}

// biome-ignore lint/suspicious/noExplicitAny: a table holds fields of every type
export type FieldTable<Source> = Readonly<Record<string, Field<Source, any> | KeptField<any>>>;

export type StateOf<Table> = {
  -readonly [Name in keyof Table]: Table[Name] extends KeptField<infer Value> ? Value : never;
};

/** A method `setX` for each writable field `x`. */
export type SettersOf<Table> = {
  [Name in keyof Table & string as Table[Name] extends { write: unknown }
    ? `set${Capitalize<Name>}`
    : never]: Table[Name] extends WritableField<never, infer Value> ? (value: Value) => void : never;
};

type ValuesOf<Domain> = { [Name in keyof Domain]: Domain[Name] extends { value: infer Value } ? Value : never };

/** Makes fields from the properties of one engine object. */
export function fieldsOf<Source, Domain extends object>(find: (source: Source) => Domain | undefined) {
  /** A property whose value is passed on unchanged. */
  function mirror<Name extends keyof Domain>(
    name: Name,
    fallback: Domain[Name],
    initial = fallback,
  ): Field<Source, Domain[Name]> {
    return { read: (source) => find(source)?.[name], fallback, initial };
  }

  /** A property whose value the engine wraps in a record, as it does with enumerations. */
  function mirrorChoice<Name extends keyof Domain>(
    name: Name,
    fallback: ValuesOf<Domain>[Name],
    initial = fallback,
  ): Field<Source, ValuesOf<Domain>[Name]> {
    return { read: (source) => unwrap(find(source)?.[name]), fallback, initial };
  }

  function value<Name extends keyof Domain>(
    name: Name,
    fallback: Domain[Name],
    initial = fallback,
  ): WritableField<Source, Domain[Name]> {
    const write = (source: Source, written: Domain[Name]) => assign(find(source), name, written);
    return { ...mirror(name, fallback, initial), write };
  }

  function choice<Name extends keyof Domain>(
    name: Name,
    fallback: ValuesOf<Domain>[Name],
    initial = fallback,
  ): WritableField<Source, ValuesOf<Domain>[Name]> {
    const write = (source: Source, chosen: ValuesOf<Domain>[Name]) => assign(find(source), name, { value: chosen });
    return { ...mirrorChoice(name, fallback, initial), write };
  }

  return { mirror, mirrorChoice, value, choice };
}

function unwrap<Value>(enumeration: unknown): Value | undefined {
  return (enumeration as { value: Value } | undefined)?.value;
}

function assign(domain: object | undefined, name: PropertyKey, value: unknown): void {
  if (domain) Reflect.set(domain, name, value);
}
