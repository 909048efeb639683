import { page, Refusal, redirect, withQuery } from '../server/answers.ts';
import { type Call, cookiesNamed } from '../server/call.ts';
import type { Handler, Services } from '../services.ts';
import { messagePage } from '../web/frame.ts';
import { signOutPage } from '../web/sign-out-page.ts';
import { type Client, clientsOf } from './clients.ts';
import { endSession, requireOwnForm, userOfBrowser } from './visitor.ts';

export const askToSignOut: Handler = (call, services) => {
  const { client, done } = readWish(call, services);
  const known = userOfBrowser(call, services);
  // A web app that signs out without a network can't delete the session. She has already chosen, so don't ask again.
  const isDue = client.kind === 'web' && !known && cookiesNamed(call, 'qvn:sess').length > 0;
  if (isDue) return redirect(done, endSession(call, services));
  return page(signOutPage({ call, services, known }));
};

/**
 * Signs a browser out and redirects to the app, with a token for the maker's other apps. If the browser isn't signed
 * in, no token can be made for its user, so the app is asked to remove itself, and gets the token for that.
 */
export const signOut: Handler = async (call, services) => {
  const { client, done, cancelled } = readWish(call, services);
  if (requireOwnForm(call, services).get('choice') !== 'sign-out') return redirect(cancelled);
  // A web app only uses cookies, and a token shouldn't appear in a page's address.
  if (client.kind !== 'app') return redirect(done, endSession(call, services));
  const user = userOfBrowser(call, services);
  const token = user && (await services.tokens.signOutToken(user.id, call.stage, services.lifetimes.signOutToken));
  const query = { sign_out_jwt: token, delete_api_required: String(token === undefined) };
  return redirect(withQuery(done, query), endSession(call, services));
};

function readWish(call: Call, services: Services): { client: Client; done: string; cancelled: string } {
  const query = call.url.searchParams;
  const client = clientsOf(call.stage, services).find(({ id }) => id === query.get('client_id'));
  const done = query.get('logout_uri') ?? '';
  // Without an address for a cancelled sign-out, it leads back to where a complete one would.
  const isBack = client?.signOut.cancelled.includes(done);
  const cancelled = query.get('cancel_uri') ?? (isBack ? done : client?.signOut.cancelled[0]) ?? '';
  if (client?.signOut.done.includes(done) && client.signOut.cancelled.includes(cancelled)) {
    return { client, done, cancelled };
  }
  throw new Refusal(
    page(
      messagePage('This link is not valid', 'The link that brought you here does not say which app to sign out of.'),
      400,
    ),
  );
}
