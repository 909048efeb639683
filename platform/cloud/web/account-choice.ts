/*
 * Builds the sign-in page as markup: a form with one button per user in the records, whose value
 * is the user's id. The form posts to the address the page was opened with, query included, so the
 * parameters of the sign-in are still there when the choice arrives. The user whose id equals that
 * of `known` is marked as signed in, and a second card that confirms the sign-in is in the page
 * from the start, but hidden.
 */
import { formProof } from '../identity/visitor.ts';
import type { User } from '../records.ts';
import type { Call } from '../server/call.ts';
import type { Region } from '../service-addresses.ts';
import type { Services } from '../services.ts';
import { frame, logo, portraitOf } from './frame.ts';
import { html, type Markup } from './markup.ts';
import { languageOf, type PageTexts, textsFor } from './page-texts.ts';

export interface AccountChoice {
  call: Call;
  services: Services;
  /** The name of the app that the user is signing in to. */
  app: string;
  /** The user who is signed in with this browser already. */
  known: User | undefined;
}

/** Returns the sign-in page, on which the user chooses a teacher. */
export function accountChoice({ call, services, app, known }: AccountChoice): Markup {
  const { pathname, search, href } = call.url;
  const texts = textsFor(call);
  const regions = regionNames(texts);
  const isForApp = call.url.searchParams.has('client_id');
  // With `client_id` in the query, registration gets this whole address to continue to; otherwise
  // it gets the `continue` parameter, or an empty text without one. URLSearchParams escapes the
  // value, so an address with a query of its own stays one parameter.
  const next = isForApp ? href : (call.url.searchParams.get('continue') ?? '');
  const register = `/oidc/register?${new URLSearchParams({ continue: next })}`;
  const content = html`<section class="card" data-choice>
${logo}
<div class="intro"><h1>${texts.signIn}</h1><p>${texts.chooseAccount(app)}</p></div>
<form class="accounts" method="post" action="${pathname}${search}">
<input type="hidden" name="proof" value="${formProof(services)}">
${services.file.records.users.map(
  (
    user,
  ) => html`<button class="account" name="account" value="${user.id}" data-name="${user.displayName}">${portraitOf(user, services)}
<span><b>${user.displayName}</b><small>${user.email}</small><small>${regions[user.region]}${user.id === known?.id && `, ${texts.signedIn}`}</small></span></button>`,
)}
</form>
<p><a href="${register}">${texts.createAccount}</a></p>
</section>
<section class="card" data-done hidden>
${logo}
<div class="intro" role="status"><h1 tabindex="-1">${texts.youAreSignedIn}</h1><p>${texts.goOn(app)}</p></div>
</section>
<script src="/return-to-app.js"></script>`;
  return frame(texts.signIn, content, { language: languageOf(call) });
}

/**
 * The keys must match `Region` exactly, so a new region doesn't compile until it has a name here.
 */
export function regionNames(texts: PageTexts): Readonly<Record<Region, string>> {
  return { 'us-east-2': texts.unitedStates, 'eu-central-1': texts.europe };
}
