import type { CloudConfig } from '#common';
import { configStorage } from '../configuration/index.ts';
import { type HttpRequest, type HttpResponse, httpClient } from '../http/index.ts';
import { requireActiveConfig } from './active-config.ts';
import { authorizedHttpClient } from './authorized-http-client.ts';

/** Sends a request to the account's API as the signed-in teacher. */
export async function postApiRequest<Body>(path: string, data: object): Promise<HttpResponse<Body>> {
  return authorizedHttpClient.request(apiRequest(requireActiveConfig(), path, data));
}

/** Sends an API request that needs no sign-in, also before a region is known. */
export async function postPublicApiRequest<Body>(path: string, data: object): Promise<HttpResponse<Body>> {
  const config = configStorage.getActiveConfig() ?? configStorage.getFirstConfig() ?? requireActiveConfig();
  return httpClient.request(apiRequest(config, path, data));
}

function apiRequest({ API_URL, API_KEY }: CloudConfig, path: string, body: object): HttpRequest {
  const headers = { 'x-api-key': API_KEY, accept: 'application/json' };
  return { method: 'POST', baseUrl: API_URL, path, headers, body };
}
