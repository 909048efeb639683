import { exchange, HttpError, type HttpRequest, type HttpResponse } from '../http/index.ts';
import { authRefreshService } from './auth-refresh-service.ts';
import { isSameSignIn, readSignIn, type SignInRecord } from './sign-in-record.ts';

/** Sends requests as the signed-in teacher. If the token is refused, the request is sent once more with a new one. */
export const authorizedHttpClient = {
  async request<Body>(request: HttpRequest): Promise<HttpResponse<Body>> {
    const signIn = readSignIn();
    try {
      return await send(request, signIn);
    } catch (error) {
      if (!isTokenRefused(error) || !(await getNewToken(signIn))) throw error;
      return send(request, readSignIn());
    }
  },
};

async function send<Body>(request: HttpRequest, { id_token }: SignInRecord): Promise<HttpResponse<Body>> {
  if (!id_token) throw new Error('No valid id token!');
  return exchange({ ...request, headers: { ...request.headers, authorization: `Bearer ${id_token}` } });
}

/** Another refused request may have fetched a new token already. */
async function getNewToken(refused: SignInRecord): Promise<boolean> {
  const isThere = isSameSignIn(refused) && readSignIn().id_token !== refused.id_token;
  return isThere || ((await authRefreshService.refreshAuthentication(true)) && isSameSignIn(refused));
}

function isTokenRefused(error: unknown): boolean {
  if (!(error instanceof HttpError)) return false;
  return error.status === 403 || error.errorCode?.includes('quilvane.auth.invalid.jwt') === true;
}
