import type { Markup } from '../web/markup.ts';
export interface Answer {
    status: number;
    headers?: Readonly<Record<string, string | readonly string[]>>;
    body?: string;
}
/** Ends the work on a request with this answer. */
export declare class Refusal extends Error {
    readonly answer: Answer;
    constructor(answer: Answer);
}
export declare function json(value: unknown, status?: number): Answer;
export declare function page(markup: Markup, status?: number, cookies?: readonly string[]): Answer;
/** A file of the cloud that is the same for everybody. */
export declare function asset(type: string, body: string): Answer;
/** After a form was sent the browser must fetch the next page, not send the form again: hence 303. */
export declare function redirect(address: string, cookies?: readonly string[]): Answer;
export declare function problem(status: number, errorCode: string, message: string): Answer;
export declare function refuse(status: number, errorCode: string, message: string): never;
/** An address with more in its query. */
export declare function withQuery(address: string, query: Readonly<Record<string, string | undefined>>): string;
