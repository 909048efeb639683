import { json, refuse } from '../server/answers.ts';
import { jsonOf } from '../server/call.ts';
import type { Handler } from '../services.ts';
import { requireBearer, requireKey } from './visitor.ts';

/** Signs an app out. Returns a token with which it tells the maker's other apps on the computer. */
export const removeDevice: Handler = async (call, services) => {
  requireKey(call, services, 'app');
  const { file, grants, tokens, lifetimes } = services;
  const { user } = await requireBearer(call, services);
  const id = call.url.searchParams.get('id');
  const device = file.records.devices.find((one) => one.id === id && one.user === user && !one.signedOut);
  if (!device) return refuse(404, 'quilvane.oidc.device.not.found', 'This device is not linked');
  file.change(() => {
    device.signedOut = true;
  });
  grants.endStay(user, device.id.split(':')[0]);
  return json({ device: { id, signOutJWT: await tokens.signOutToken(user, call.stage, lifetimes.signOutToken) } });
};

/**
 * An app confirms that it has signed out. It may not have a token any more, so the ids of the device and the account
 * must match.
 */
export const acknowledgeSignOut: Handler = (call, services) => {
  requireKey(call, services, 'app');
  const { id, profileId, sig } = jsonOf(call);
  const deviceId = call.headers['x-device-id'];
  const { devices } = services.file.records;
  const device = devices.find((one) => one.id === id && one.user === profileId);
  if (!device || sig !== deviceId || device.id.split(':')[0] !== deviceId) {
    return refuse(404, 'quilvane.oidc.device.not.found', 'This device is not linked');
  }
  services.file.change((records) => {
    records.devices = devices.filter((one) => one !== device);
  });
  services.grants.endStay(device.user, deviceId);
  return json({ acknowledged: true });
};
