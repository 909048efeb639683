import type { Remover } from '#common';
import { type Answer } from './answers.ts';
/** A number is the status to answer with. `silence` never answers, `hang-up` ends the connection without a word. */
export type FailureKind = number | 'silence' | 'hang-up' | 'slow' | 'graphql-errors';
export interface FailRule {
    answer: FailureKind;
    /** For example "/oidc/oauth2/token"; a star at its end stands for any rest. Without it every path fails. */
    path?: string;
    method?: string;
    /** Only requests that belong to this account: its id or e-mail address. */
    user?: string;
    /** How many requests fail; without it all, until the rule is taken back. */
    times?: number;
    /** Goes with a status. */
    body?: unknown;
    /** Milliseconds before a slow answer. */
    delay?: number;
}
export interface Question {
    method: string;
    path: string;
    /** The account's id and e-mail address, as far as the request tells. */
    user: readonly string[];
}
export declare const usualDelay = 5000;
/** Rules that make the cloud fail. The newest that fits a request holds. */
export declare class Failures {
    #private;
    add(rule: FailRule): Remover;
    clear(): void;
    get rules(): readonly {
        rule: FailRule;
        left: number;
    }[];
    /** The rule that this request meets, counted. */
    meet(question: Question): FailRule | undefined;
}
/** What a failing request is told; nothing when it is told nothing, or only later. */
export declare function failedAnswer({ answer, body }: FailRule): Answer | undefined;
export declare function holdsFor({ method, path, user }: FailRule, question: Question): boolean;
