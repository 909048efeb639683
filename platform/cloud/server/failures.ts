import { pause, type Remover } from '#common';
import type { Services } from '../services.ts';
import { type Answer, json, problem } from './answers.ts';
import type { Call } from './call.ts';

/**
 * A number is the status to answer with. `silence` never answers, `hang-up` ends the connection without a word, and
 * `overtaken` answers a request only after the next one.
 */
export type FailureKind = number | 'silence' | 'hang-up' | 'slow' | 'overtaken' | 'graphql-errors';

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

export const usualDelay = 5000;
/** Milliseconds by which an answer overtakes another, so that they also arrive in this order. */
const lead = 200;

/** Rules that make the cloud fail. The newest that fits a request holds. */
export class Failures {
  #rules: { rule: FailRule; left: number }[] = [];
  /** Requests that wait to be overtaken, by their rule. */
  readonly #waiting = new Map<FailRule, () => void>();

  add(rule: FailRule): Remover {
    const entry = { rule, left: rule.times ?? Number.POSITIVE_INFINITY };
    this.#rules.unshift(entry);
    return () => {
      this.#rules = this.#rules.filter((other) => other !== entry);
    };
  }

  clear(): void {
    this.#rules = [];
  }

  get rules(): readonly { rule: FailRule; left: number }[] {
    return this.#rules;
  }

  /** The rule that this request meets, counted. */
  meet(question: Question): FailRule | undefined {
    const entry = this.#rules.find(({ rule }) => holdsFor(rule, question));
    if (!entry) return undefined;
    entry.left -= 1;
    if (entry.left <= 0) this.#rules = this.#rules.filter((other) => other !== entry);
    return entry.rule;
  }

  /** Holds a request back until the next one has met the same rule, or the usual delay is over. */
  async overtake(rule: FailRule): Promise<void> {
    const goOn = this.#waiting.get(rule);
    this.#waiting.delete(rule);
    if (goOn) {
      setTimeout(goOn, lead);
      return;
    }
    await new Promise<void>((resolve) => {
      this.#waiting.set(rule, resolve);
      setTimeout(() => {
        if (this.#waiting.get(rule) === resolve) this.#waiting.delete(rule);
        resolve();
      }, rule.delay ?? usualDelay);
    });
  }
}

/** What becomes of a request that is to fail. Nothing where it is answered as usual, though perhaps late. */
export async function meetFailure(
  { method, url }: Pick<Call, 'method' | 'url'>,
  user: string | undefined,
  { failures, file }: Pick<Services, 'failures' | 'file'>,
): Promise<Answer | 'silence' | 'hang-up' | undefined> {
  const { email } = file.records.users.find(({ id }) => id === user) ?? {};
  const names = [user, email].filter((name) => name !== undefined);
  const rule = failures.meet({ method, path: url.pathname, user: names });
  if (rule?.answer === 'silence' || rule?.answer === 'hang-up') return rule.answer;
  if (rule?.answer === 'slow') await pause(rule.delay ?? usualDelay);
  if (rule?.answer === 'overtaken') await failures.overtake(rule);
  return rule && failedAnswer(rule);
}

/** What a failing request is told; nothing when it is told nothing, or only later. */
function failedAnswer({ answer, body }: FailRule): Answer | undefined {
  if (answer === 'graphql-errors') {
    return json({ errors: [{ message: 'Internal server error', extensions: { code: 'INTERNAL' } }], data: null });
  }
  if (typeof answer !== 'number') return undefined;
  return body === undefined
    ? problem(
        answer,
        answer === 503 ? 'quilvane.maintenance' : `quilvane.failure.${answer}`,
        'The cloud was told to fail',
      )
    : json(body, answer);
}

function holdsFor({ method, path = '*', user }: FailRule, question: Question): boolean {
  const fits = path.endsWith('*') ? question.path.startsWith(path.slice(0, -1)) : question.path === path;
  return (
    fits && (method ?? question.method) === question.method && (user === undefined || question.user.includes(user))
  );
}
