/*
 * Issues short-lived tokens for one channel and judges tokens that are presented later. Both
 * directions build their claims from the current binding, so an unexpired token is valid only if
 * its signature fits this object's keys and its claims fit the binding. `init` must come before
 * the first token; a later `init` swaps the binding but keeps the keys.
 */
import { ChannelJwt, type ChannelTokenClaims } from './channel-token.ts';
import type { CryptoAdapter } from './crypto-adapter.ts';

const TOKEN_LIFETIME_SECONDS = 60;

export interface ChannelBinding {
  channelId: string;
  localDomain: string;
  remoteDomain: string;
  transportType: string;
  encrypted?: boolean;
  capabilities?: readonly string[];
}

export type TokenClass = 'valid' | 'expired' | 'invalid';

/** Issues and verifies the tokens of one channel. */
export class ChannelAuth {
  readonly #jwt: ChannelJwt;
  #binding: ChannelBinding | undefined;

  constructor(crypto: CryptoAdapter) {
    this.#jwt = new ChannelJwt(crypto);
  }

  init(binding: ChannelBinding): void {
    this.#binding = binding;
  }

  /**
   * Without a binding, issuing throws and an unexpired token counts as invalid.
   */
  destroy(): void {
    this.#binding = undefined;
  }

  async generateRemoteToken(): Promise<string> {
    if (!this.#binding) throw new Error('The token issuer is not bound to a channel');
    return this.#jwt.createToken(claimsOf(this.#binding), TOKEN_LIFETIME_SECONDS);
  }

  async classifyRemoteToken(token: string): Promise<TokenClass> {
    let claims: ChannelTokenClaims;
    try {
      // Expiry is decided before the signature, so an altered token whose `exp` has passed is
      // 'expired', not 'invalid'. Both calls throw on a malformed token, hence the `try`.
      if (ChannelJwt.isTokenExpired(token)) return 'expired';
      claims = ChannelJwt.readToken(token);
    } catch {
      return 'invalid';
    }
    return (await this.#jwt.verifyToken(token)) && this.#names(claims) ? 'valid' : 'invalid';
  }

  async verifyRemoteToken(token: string): Promise<boolean> {
    return (await this.classifyRemoteToken(token)) === 'valid';
  }

  /**
   * Whether a token's claims match the channel. Capabilities may differ: they belong to the channel, not to the token.
   */
  #names(claims: ChannelTokenClaims): boolean {
    if (!this.#binding) return false;
    const own = claimsOf(this.#binding);
    return (
      claims.channelId === own.channelId &&
      claims.hostDomain === own.hostDomain &&
      claims.clientDomain === own.clientDomain &&
      claims.transportType === own.transportType &&
      (claims.encrypted ?? true) === own.encrypted
    );
  }
}

/**
 * A missing `encrypted` becomes true here, just as when claims are compared, so leaving it out and
 * setting it to true mean the same.
 */
function claimsOf(binding: ChannelBinding): ChannelTokenClaims {
  return {
    channelId: binding.channelId,
    hostDomain: binding.localDomain,
    clientDomain: binding.remoteDomain,
    transportType: binding.transportType,
    encrypted: binding.encrypted ?? true,
    ...(binding.capabilities && { capabilities: binding.capabilities }),
  };
}
