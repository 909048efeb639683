import { type Answer } from '../server/answers.ts';
import { type Call } from '../server/call.ts';
export type Args = Readonly<Record<string, unknown>>;
export type Field<Context> = (args: Args, context: Context) => unknown;
/** What can be asked: the fields at the top of a query and of a mutation. */
export interface Schema<Context> {
    query: Readonly<Record<string, Field<Context>>>;
    mutation?: Readonly<Record<string, Field<Context>>>;
}
/** A value of any shape that is handed on whole. */
export declare class JsonValue {
    readonly value: unknown;
    constructor(value: unknown);
}
/** Answers a GraphQL request. As everywhere, one that fails is answered with status 200, errors and no data. */
export declare function answerGraphql<Context>(call: Call, schema: Schema<Context>, context: Context): Answer;
