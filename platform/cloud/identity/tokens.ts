import { randomUUID } from 'node:crypto';
import { importJWK, type JWK, type JWTPayload, jwtVerify, SignJWT } from 'jose';
import type { CloudFile } from '../cloud-file.ts';
import type { ServiceAddresses, Stage } from '../service-addresses.ts';

/** The user and device in an id token. */
export interface Bearer {
  user: string;
  device: string;
}

export interface SignedIn {
  user: string;
  stage: Stage;
  device: string;
  /** When the user signed in (seconds since 1970). */
  authTime: number;
}

/** Signs the cloud's tokens, and verifies them in requests. Each region has its own key. */
export class Tokens {
  readonly #file: CloudFile;
  readonly #places: ServiceAddresses;

  constructor(file: CloudFile, places: ServiceAddresses) {
    this.#file = file;
    this.#places = places;
  }

  /** Returns the public part of a region's key. */
  keySet(stage: Stage): { keys: JWK[] } {
    const { d, p, q, dp, dq, qi, ...open } = this.#file.records.keys[stage];
    return { keys: [open] };
  }

  idToken({ user, stage, device, authTime }: SignedIn, seconds: number): Promise<string> {
    const { email, displayName } = this.#file.records.users.find(({ id }) => id === user)!;
    return this.#sign(stage, seconds, {
      sub: user,
      aud: this.#file.records.credentials[stage].clients.app,
      token_use: 'id',
      profile_id: user,
      auth_time: authTime,
      device_id: device,
      email,
      name: displayName,
    });
  }

  /** Creates a token that tells all the maker's apps on one computer that the account was signed out there. */
  signOutToken(user: string, stage: Stage, seconds: number, claims: JWTPayload = {}): Promise<string> {
    const { app, web } = this.#file.records.credentials[stage].clients;
    return this.#sign(stage, seconds, {
      sub: user,
      token_use: 'sign_out',
      signed_in_client_ids: [app, web],
      ...claims,
    });
  }

  /** Returns the content of a token; undefined if it has expired, or if this region didn't sign it for its app. */
  async read(token: string, stage: Stage): Promise<Bearer | undefined> {
    const key = this.#file.records.keys[stage];
    try {
      const { payload } = await jwtVerify(token, await importJWK(this.keySet(stage).keys[0]!, key.alg), {
        algorithms: [key.alg!],
        issuer: this.#places.issuer(stage),
        audience: this.#file.records.credentials[stage].clients.app,
      });
      return { user: String(payload.profile_id), device: String(payload.device_id) };
    } catch {
      return undefined;
    }
  }

  async #sign(stage: Stage, seconds: number, claims: JWTPayload): Promise<string> {
    const key = this.#file.records.keys[stage];
    const now = Math.floor(Date.now() / 1000);
    return new SignJWT({ iss: this.#places.issuer(stage), iat: now, exp: now + seconds, jti: randomUUID(), ...claims })
      .setProtectedHeader({ alg: key.alg!, kid: key.kid, typ: 'JWT' })
      .sign(await importJWK(key, key.alg));
  }
}
