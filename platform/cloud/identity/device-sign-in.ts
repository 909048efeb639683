import { json, redirect, refuse } from '../server/answers.ts';
import { cookiesNamed, formOf } from '../server/call.ts';
import type { Handler } from '../services.ts';
import { clientsOf } from './clients.ts';
import { newUserCode } from './grants.ts';
import { requireBearer, requireKey, startSession } from './visitor.ts';

/** Starts a web session for a browser without a login page. A signed-in app approves it. */
export const giveDeviceCode: Handler = (call, services) => {
  requireKey(call, services, 'app');
  const { grants, lifetimes, places, file } = services;
  if (formOf(call).get('client_id') !== file.records.credentials[call.stage].clients.web) {
    refuse(400, 'quilvane.oidc.invalid.client', 'This client is not known here');
  }
  const userCode = newUserCode();
  return json({
    device_code: grants.issue('device', { stage: call.stage, userCode }, lifetimes.deviceCode),
    user_code: userCode,
    verification_uri: `${places.regional('identity', call.stage)}/oidc/device/authorize`,
    expires_in: lifetimes.deviceCode,
    interval: 5,
  });
};

export const authorizeDevice: Handler = async (call, services) => {
  requireKey(call, services, 'web');
  const { user, device } = await requireBearer(call, services);
  const query = call.url.searchParams;
  if (query.get('grant_access') !== 'true') refuse(400, 'quilvane.oidc.access.denied', 'The access was not granted');
  if (!services.grants.approve(call.stage, query.get('user_code') ?? '', user, device)) {
    refuse(404, 'quilvane.oidc.invalid.user.code', 'No sign-in waits under this code');
  }
  return json({ status: 'authorized' });
};

/** Serves the hidden browser's page, which sets the session's two cookies. */
export const startWebSession: Handler = (call, services) => {
  const query = call.url.searchParams;
  const web = clientsOf(call.stage, services).find(({ kind }) => kind === 'web')!;
  const target = query.get('redirect_uri') ?? '';
  if (query.get('client_id') !== web.id || !web.redirects.includes(target) || query.get('response_type') !== 'code') {
    refuse(400, 'quilvane.oidc.invalid.client', 'This client is not known here, or this address is not its own');
  }
  const waiting = services.grants.find('device', query.get('code') ?? undefined)?.data;
  if (waiting?.stage === call.stage && waiting.user === undefined) {
    refuse(400, 'quilvane.oidc.authorization.pending', 'Nobody has let this device in yet');
  }
  const code = services.grants.redeem('device', query.get('code') ?? undefined);
  const isItsDevice = code?.device !== undefined && cookiesNamed(call, 'x-device-id').includes(code.device);
  if (code?.stage !== call.stage || code.user === undefined || !isItsDevice) {
    return refuse(
      400,
      'quilvane.oidc.invalid.device.code',
      'The code is not valid, has expired, or is another device’s',
    );
  }
  return redirect(target, startSession(services, code.user));
};
