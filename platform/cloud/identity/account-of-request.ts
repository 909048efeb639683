import { decodeJwt } from 'jose';
import { type Call, formOf } from '../server/call.ts';
import type { Services } from '../services.ts';
import { findUser, userOfBrowser } from './visitor.ts';

/**
 * Returns the account that a request seems to belong to, for the log and for simulated failures of one account. This is
 * no proof of identity.
 */
export function accountOfRequest(call: Call, services: Services): string | undefined {
  const { grants } = services;
  const form = formOf(call);
  const field = (name: string) => form.get(name) ?? undefined;
  return (
    userOfToken(call.headers.authorization) ??
    findUser(services, field('account'))?.id ??
    grants.find('refresh', field('refresh_token'))?.data.user ??
    grants.find('code', field('code'))?.data.user ??
    grants.find('device', call.url.searchParams.get('code') ?? undefined)?.data.user ??
    userOfBrowser(call, services)?.id
  );
}

function userOfToken(authorization = ''): string | undefined {
  try {
    return String(decodeJwt(authorization.replace(/^Bearer /i, '')).profile_id);
  } catch {
    return undefined;
  }
}
