/*
 * Builds the page with the form for a new account, in the language of the request. It serves the
 * first visit as well as a repeat after a problem, when the earlier entries and a message are
 * passed in. The form posts back to the address it was shown at, query included.
 */
import { formProof } from '../identity/visitor.ts';
import type { Call } from '../server/call.ts';
import { type Region, regions } from '../service-addresses.ts';
import type { Services } from '../services.ts';
import { regionNames } from './account-choice.ts';
import { frame, logo } from './frame.ts';
import { html, type Markup } from './markup.ts';
import { languageOf, textsFor } from './page-texts.ts';

export interface Registration {
  call: Call;
  services: Services;
  /**
   * Entries to fill in again, under the names of the form's fields; without them the text fields
   * start empty.
   */
  given?: URLSearchParams;
  problem?: string;
}

export function registerPage({ call, services, given, problem }: Registration): Markup {
  const texts = textsFor(call);
  const value = (name: string) => given?.get(name) ?? '';
  // An earlier choice wins over the stage's own region. The cast checks nothing: a value that
  // matches no option leaves none marked as selected.
  const chosen: Region = (given?.get('region') as Region | null) ?? regions[call.stage];
  const content = html`<section class="card">
${logo}
<div class="intro"><h1>${texts.createAccount}</h1><p>${texts.accountMeaning}</p></div>
${problem !== undefined && html`<p class="problem" role="alert">${problem}</p>`}
<form class="fields" method="post" action="${call.url.pathname}${call.url.search}">
<input type="hidden" name="proof" value="${formProof(services)}">
<div class="pair">
<label>${texts.firstName}<input name="first-name" value="${value('first-name')}" autocomplete="given-name" maxlength="100" required></label>
<label>${texts.lastName}<input name="last-name" value="${value('last-name')}" autocomplete="family-name" maxlength="100"></label>
</div>
<label>${texts.email}<input name="email" type="email" value="${value('email')}" autocomplete="email" maxlength="100" required></label>
<label>${texts.region}<select name="region">
${Object.entries(regionNames(texts)).map(
  ([region, name]) => html`<option value="${region}"${region === chosen && html` selected`}>${name}</option>`,
)}
</select></label>
<div class="actions"><button class="button">${texts.create}</button></div>
</form>
</section>`;
  return frame(texts.createAccount, content, { language: languageOf(call) });
}
