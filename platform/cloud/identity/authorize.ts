import { randomUUID } from 'node:crypto';
import { regions, stageOf } from '../places.ts';
import type { User } from '../records.ts';
import { type Answer, page, Refusal, redirect, withQuery } from '../server/answers.ts';
import type { Call } from '../server/call.ts';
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

/** Asks who is there. The whiteboard takes over a browser's session without a question. */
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
 * An app that isn't known, or an address that isn't its own, gets no redirect at all: that would send the code to
 * whoever made the link. What else is wrong the app is told.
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

/** The account's home region decides where the app goes on, whichever region was asked. */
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
  // A web page has its session in the browser, and needs no place to go on.
  const place = client.kind === 'web' ? {} : { region: regions[stage], device_id: device };
  return redirect(withQuery(redirectUri, { code, ...place, state }), cookies);
}
