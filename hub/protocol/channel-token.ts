import { decodeBase64Url } from './base64url.ts';
import type { CryptoAdapter, SigningKeys } from './crypto-adapter.ts';
import { takeSigningKeys } from './signing-keys.ts';

/** The claims of a channel token, in their order in the token. */
export interface ChannelTokenClaims {
  channelId: string;
  /** The origin of the side that issued the token. */
  hostDomain: string;
  /** The peer's origin, as the issuing side's transport reports it. */
  clientDomain: string;
  transportType: string;
  /** Absent means encrypted. */
  encrypted?: boolean;
  capabilities?: readonly string[];
  /** The last second in which the token is valid (since 1970). */
  exp?: number;
}

/** Signs the tokens of one channel with a key pair that never leaves this side. */
export class ChannelJwt {
  readonly #crypto: CryptoAdapter;
  /** Only created with the first token, because that may take long, and many channels never need them. */
  #keys: Promise<SigningKeys> | undefined;

  constructor(crypto: CryptoAdapter) {
    this.#crypto = crypto;
  }

  async createToken(claims: ChannelTokenClaims, lifetimeSeconds: number): Promise<string> {
    this.#keys ??= takeSigningKeys(this.#crypto);
    const { signingHandle } = await this.#keys;
    return this.#crypto.signJwt(JSON.stringify({ ...claims, exp: secondsNow() + lifetimeSeconds }), signingHandle);
  }

  async verifyToken(token: string): Promise<boolean> {
    try {
      const keys = await this.#keys;
      if (!keys || ChannelJwt.isTokenExpired(token)) return false;
      return (await this.#crypto.verifyJwt(token, keys.verifyingHandle)).valid;
    } catch {
      return false;
    }
  }

  /** Reads the claims without verifying them. A peer only needs them to learn how to connect. */
  static readToken(token: string): ChannelTokenClaims {
    let claims: unknown;
    try {
      claims = JSON.parse(decodeBase64Url(token.split('.')[1] ?? ''));
    } catch {
      // The parser's own error message would quote the token.
    }
    if (typeof claims !== 'object' || claims === null) throw new Error('Malformed channel token');
    return claims as ChannelTokenClaims;
  }

  static isTokenExpired(token: string): boolean {
    const { exp } = ChannelJwt.readToken(token);
    return exp !== undefined && secondsNow() > exp;
  }
}

function secondsNow(): number {
  return Math.floor(Date.now() / 1000);
}
