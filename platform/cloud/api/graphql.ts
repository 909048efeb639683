import { type Answer, json } from '../server/answers.ts';
import { type Call, jsonOf } from '../server/call.ts';
import { type Operation, readDocument, type Selection } from './graphql-document.ts';

export type Args = Readonly<Record<string, unknown>>;
type Field<Context> = (args: Args, context: Context) => unknown;

/** The top-level fields of queries and mutations. */
export interface Schema<Context> {
  query: Readonly<Record<string, Field<Context>>>;
  mutation?: Readonly<Record<string, Field<Context>>>;
}

/** A JSON value that is returned whole, without a selection of fields. */
export class JsonValue {
  readonly value: unknown;

  constructor(value: unknown) {
    this.value = value;
  }
}

/** Handles a GraphQL request. As usual in GraphQL, a failed one gets status 200, with errors and no data. */
export function answerGraphql<Context>(call: Call, schema: Schema<Context>, context: Context): Answer {
  const { query, variables, operationName } = jsonOf(call);
  try {
    const operation = readDocument(String(query ?? ''), (variables ?? {}) as Args);
    if (typeof operationName === 'string' && operationName !== operation.name) {
      throw new SyntaxError(`Unknown operation named "${operationName}".`);
    }
    return json({ data: run(operation, schema, context) });
  } catch (error) {
    return json({ errors: [{ message: (error as Error).message }], data: null });
  }
}

function run<Context>({ kind, fields }: Operation, schema: Schema<Context>, context: Context): unknown {
  const type = kind === 'query' ? 'Query' : 'Mutation';
  // Check all names before running any field.
  const chosen = fields.map((field) => {
    const known = schema[kind] ?? {};
    return [field, Object.hasOwn(known, field.name) ? known[field.name]! : unknownField(field, type)] as const;
  });
  return Object.fromEntries(chosen.map(([field, resolve]) => [field.as, pick(resolve(field.args, context), field)]));
}

/** Returns only the selected fields of a value. */
function pick(value: unknown, field: Selection): unknown {
  if (value === null || value === undefined) return null;
  if (value instanceof JsonValue) return value.value ?? null;
  if (Array.isArray(value)) return value.map((each) => pick(each, field));
  if (typeof value !== 'object') return value;
  if (!field.fields) throw new Error(`Field "${field.name}" must have a selection of subfields.`);
  const record = value as Record<string, unknown>;
  return Object.fromEntries(
    field.fields.map((each) => [
      each.as,
      pick(Object.hasOwn(record, each.name) ? record[each.name] : unknownField(each, field.name), each),
    ]),
  );
}

function unknownField({ name }: Selection, type: string): never {
  throw new Error(`Cannot query field "${name}" on type "${type}".`);
}
