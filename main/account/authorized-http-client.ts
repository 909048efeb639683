import { exchange, HttpError, type HttpRequest, type HttpResponse } from '../http/index.ts';
import { authRefreshService } from './auth-refresh-service.ts';
import { readSignIn } from './sign-in-record.ts';

/** Makes requests in the signed-in teacher's name. One whose token is refused gets a new token, once. */
export const authorizedHttpClient = {
  async request<Body>(request: HttpRequest): Promise<HttpResponse<Body>> {
    try {
      return await send(request);
    } catch (error) {
      if (!isTokenRefused(error) || !(await authRefreshService.refreshAuthentication(true))) throw error;
      return send(request);
    }
  },
};

async function send<Body>(request: HttpRequest): Promise<HttpResponse<Body>> {
  const { id_token } = readSignIn();
  if (!id_token) throw new Error('No valid id token!');
  return exchange({ ...request, headers: { ...request.headers, authorization: `Bearer ${id_token}` } });
}

function isTokenRefused(error: unknown): boolean {
  if (!(error instanceof HttpError)) return false;
  return error.status === 403 || error.errorCode?.includes('quilvane.auth.invalid.jwt') === true;
}
