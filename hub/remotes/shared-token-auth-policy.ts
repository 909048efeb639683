/*
 * Decides whether a hub may join by comparing its token with a fixed set, up to an optional expiry
 * time. The checks run in order: kind and type of the credential, expiry, then the token itself.
 */
import { type Credential, type IdentifyRecord, RemotesErrorCode } from './remote-envelope.ts';
import type { AuthPolicy, AuthVerdict } from './remote-router.ts';

/** Accepts every hub that knows the session's code. */
export class SharedTokenAuthPolicy implements AuthPolicy {
  readonly #tokens: ReadonlySet<string>;
  readonly #expiresAt: number;

  constructor({ tokens, expiresAt }: { tokens: string | readonly string[]; expiresAt?: number }) {
    // A string is wrapped first, because a Set built from it directly would hold its single
    // letters.
    this.#tokens = new Set(typeof tokens === 'string' ? [tokens] : tokens);
    // Without an expiry the limit is infinite, so the comparison in `validate` is never true.
    this.#expiresAt = expiresAt ?? Number.POSITIVE_INFINITY;
  }

  validate({ auth }: IdentifyRecord): AuthVerdict {
    const { AuthInvalidToken, AuthExpired } = RemotesErrorCode;
    const token = auth?.kind === 'shared-token' ? auth.token : undefined;
    if (typeof token !== 'string') {
      return { ok: false, code: AuthInvalidToken, message: 'unsupported or missing auth credentials' };
    }
    // After expiry, even an unknown token is reported as expired. At exactly `expiresAt` a token
    // still works.
    if (Date.now() > this.#expiresAt) return { ok: false, code: AuthExpired, message: 'token expired' };
    if (!this.#tokens.has(token)) return { ok: false, code: AuthInvalidToken, message: 'invalid token' };
    return { ok: true, context: { tokenMatch: token } };
  }
}

export function sharedToken(token: string): Credential {
  return { kind: 'shared-token', token };
}
