import { randomUUID } from 'node:crypto';
import type { User } from '../records.ts';
import { type Answer, page, Refusal, redirect, withQuery } from '../server/answers.ts';
import type { Call } from '../server/call.ts';
import { regions, stageOf } from '../service-addresses.ts';
import type { Handler, Services } from '../services.ts';
import { accountChoice } from '../web/account-choice.ts';
import { messagePage } from '../web/frame.ts';
import { type Client, clientsOf } from './clients.ts';
import { findUser, requireOwnForm, signIn, userOfBrowser } from './visitor.ts';

interface Wish {
  client: Client;
  redirectUri: string;
  state: string | undefined;
}

/** Shows the page for choosing an account. The whiteboard uses the browser's session without asking. */
export const askForAccount: Handler = (call, services) => {
  const wish = readWish(call, services);
  const known = userOfBrowser(call, services);
  if (known && wish.client.kind === 'whiteboard') return sendBack(wish, known, services, []);
  return page(accountChoice({ call, services, app: wish.client.name, known }));
};

export const takeAccount: Handler = (call, services) => {
  const wish = readWish(call, services);
  const user = findUser(services, requireOwnForm(call, services).get('account'));
  if (!user) return askForAccount(call, services);
  return sendBack(wish, user, services, signIn(call, services, user.id));
};

/**
 * Reads and checks a sign-in request. There is no redirect if the app is unknown or the address isn't one of its own,
 * because the code would go to the author of the link. Other errors are reported to the app.
 */
function readWish(call: Call, services: Services): Wish {
  const query = call.url.searchParams;
  const client = clientsOf(call.stage, services).find(({ id }) => id === query.get('client_id'));
  const redirectUri = query.get('redirect_uri') ?? '';
  if (!client)
    throw new Refusal(page(messagePage('We don’t know this app', 'The link that brought you here is not valid.'), 400));
  if (!client.redirects.includes(redirectUri)) {
    const text = `${client.name} did not say where to go after the sign-in, or named a place that isn’t its own.`;
    throw new Refusal(page(messagePage('This link is not valid', text), 400));
  }
  const state = query.get('state') ?? undefined;
  if (query.get('response_type') !== 'code') {
    throw new Refusal(redirect(withQuery(redirectUri, { error: 'unsupported_response_type', state })));
  }
  return { client, redirectUri, state };
}

/**
 * Redirects to the app with a code. The app continues in the account's home region, whichever region it used before.
 */
function sendBack({ client, redirectUri, state }: Wish, user: User, services: Services, cookies: string[]): Answer {
  const stage = stageOf(user.region);
  const device = randomUUID();
  const { id: clientId } = clientsOf(stage, services).find(({ kind }) => kind === client.kind)!;
  const authTime = Math.floor(Date.now() / 1000);
  const code = services.grants.issue(
    'code',
    { user: user.id, stage, clientId, redirectUri, device, authTime },
    services.lifetimes.code,
  );
  // A web page uses the browser's session, so it doesn't need the region.
  const place = client.kind === 'web' ? {} : { region: regions[stage], device_id: device };
  return redirect(withQuery(redirectUri, { code, ...place, state }), cookies);
}
