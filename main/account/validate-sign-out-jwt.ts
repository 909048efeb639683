import { configStorage } from '../configuration/index.ts';
import { decodeJwt } from '../http/index.ts';
import { readSignIn } from './sign-in-record.ts';

/** Checks whether a sign-out token is meant for this app and the signed-in account. It doesn't check the signature. */
export class ValidateSignOutJwtTessaro {
  /** When the last checked token expires (seconds since 1970). */
  expiration: number | undefined;

  decodeAndVerify(token: string): boolean {
    const problem = this.#findProblem(token);
    if (problem) console.warn(`ValidateSignOutJwtTessaro, ${problem}`);
    return problem === undefined;
  }

  /** A token without an expiry date never expires. */
  isExpired(): boolean {
    return this.expiration !== undefined && Date.now() / 1000 > this.expiration;
  }

  #findProblem(token: string): string | undefined {
    const claims = decodeJwt(token);
    this.expiration = claims?.exp;
    const clients = claims?.signed_in_client_ids;
    if (!claims || !Array.isArray(clients)) return 'Token could not be decoded.';
    const { user_id, auth_time } = readSignIn();
    if (!user_id || claims.sub !== user_id) return 'Token has invalid profile id.';
    if (auth_time && claims.iat && auth_time > claims.iat) return `Token is created before login time ${auth_time}.`;
    if (claims.token_use !== 'sign_out') return 'Token use is invalid.';
    const client = configStorage.getActiveConfig()?.CLIENT_ID;
    if (!client || !clients.includes(client)) return 'Token does not contain the specified client id.';
    return undefined;
  }
}
