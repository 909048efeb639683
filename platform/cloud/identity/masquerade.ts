import { json, page, Refusal } from '../server/answers.ts';
import { type Call, cookiesNamed } from '../server/call.ts';
import type { Handler, Services } from '../services.ts';
import { messagePage } from '../web/frame.ts';
import { isValid } from './grants.ts';
import { cookie, endSession, mayEndSession, requireAccount, requireKey, startSession } from './visitor.ts';

const name = 'qvn:masquerade';

/**
 * Starts a session in which a support agent sees the portal as a teacher does. Returns the cookies to set. Pages read
 * the last one, to show a notice.
 */
export function startMasquerade(services: Services, user: string): string[] {
  const { webSession } = services.lifetimes;
  const secret = services.grants.issue('masquerade', { user }, webSession);
  return [...startSession(services, user), cookie(name, secret, new Date(Date.now() + webSession * 1000))];
}

/**
 * Ends a masquerade session. The web session stays, because the page needs its token to return to the support's own
 * page.
 */
export const endMasquerade: Handler = async (call, services) => {
  requireKey(call, services, 'app', 'web', 'timer', 'spinner');
  const user = await requireAccount(call, services);
  const ended = cookiesNamed(call, name).map((secret) => services.grants.redeem('masquerade', secret));
  const headers = { 'Set-Cookie': [cookie(name, '', new Date(0))] };
  if (ended.some((data) => data?.user === user.id)) return { status: 204, headers };
  const answer = notFound('current.session.masquerade.not.found');
  return { ...answer, headers: { ...answer.headers, ...headers } };
};

/** Refuses requests of a page whose masquerade session has ended. */
export function refuseEndedMasquerade(call: Call, { grants }: Services): void {
  const secrets = cookiesNamed(call, name).filter(Boolean);
  const isOn = secrets.some((secret) => {
    const grant = grants.find('masquerade', secret);
    return grant !== undefined && isValid(grant);
  });
  if (secrets.length > 0 && !isOn) throw new Refusal(notFound('QUILVANE.IDENTITY.MASQUERADE.SESSION.NOT.FOUND'));
}

/**
 * The page to which the agent returns. With the session's token in the address, the teacher's account is signed out in
 * this browser.
 */
export const leaveMasquerade: Handler = (call, services) => {
  const token = call.url.pathname.split('/').at(-1) ?? '';
  const cookies = mayEndSession(call, services, token) ? endSession(call, services) : [];
  const text = 'The masquerade session is over. A new one starts on the control page of the local cloud.';
  return page(messagePage('Organization Support', text), 200, cookies);
};

function notFound(code: string) {
  return json({ errorCode: code, errorMessage: code }, 404);
}
