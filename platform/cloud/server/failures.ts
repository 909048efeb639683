import { pause, type Remover } from '#common';
import type { Services } from '../services.ts';
import { type Answer, json, problem } from './answers.ts';
import type { Call } from './call.ts';

/**
 * How a request fails. A number is the status of the response. `silence` never responds, `hang-up` closes the
 * connection, and `overtaken` responds only after the next request.
 */
export type FailureKind = number | 'silence' | 'hang-up' | 'slow' | 'overtaken' | 'graphql-errors';

export interface FailRule {
  answer: FailureKind;
  /** For example "/oidc/oauth2/token"; a star at the end matches any rest. Without it, every path fails. */
  path?: string;
  method?: string;
  /** Only requests that belong to this account: its id or e-mail address. */
  user?: string;
  /** How many requests fail; by default all, until the rule is removed. */
  times?: number;
  /** The body of a response whose status is given. */
  body?: unknown;
  /** The delay of a slow response. */
  delay?: number;
}

export interface Question {
  method: string;
  path: string;
  /** The account's id and e-mail address, if the request contains them. */
  user: readonly string[];
}

export const defaultDelay = 5000;
/** How much earlier the overtaking response is sent, so that the two also arrive in this order. */
const lead = 200;

/** Rules that make the cloud fail. The newest matching rule applies. */
export class Failures {
  #rules: { rule: FailRule; left: number }[] = [];
  /** Requests that are waiting to be overtaken, by their rule. */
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

  /** Returns the rule that applies to a request, and counts its use. */
  meet(question: Question): FailRule | undefined {
    const entry = this.#rules.find(({ rule }) => holdsFor(rule, question));
    if (!entry) return undefined;
    entry.left -= 1;
    if (entry.left <= 0) this.#rules = this.#rules.filter((other) => other !== entry);
    return entry.rule;
  }

  /** Delays a request until the next one that matches the rule has arrived, or until the delay is over. */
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
      }, rule.delay ?? defaultDelay);
    });
  }
}

/**
 * Applies the failure rules to a request. Returns how it fails; undefined if it is handled normally, though perhaps
 * late.
 */
export async function meetFailure(
  { method, url }: Pick<Call, 'method' | 'url'>,
  user: string | undefined,
  { failures, file }: Pick<Services, 'failures' | 'file'>,
): Promise<Answer | 'silence' | 'hang-up' | undefined> {
  const { email } = file.records.users.find(({ id }) => id === user) ?? {};
  const names = [user, email].filter((name) => name !== undefined);
  const rule = failures.meet({ method, path: url.pathname, user: names });
  if (rule?.answer === 'silence' || rule?.answer === 'hang-up') return rule.answer;
  if (rule?.answer === 'slow') await pause(rule.delay ?? defaultDelay);
  if (rule?.answer === 'overtaken') await failures.overtake(rule);
  return rule && failedAnswer(rule);
}

/** Returns the response for a failing request; undefined if the rule has none, or only delays the request. */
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
