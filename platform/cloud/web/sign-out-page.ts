/*
 * Builds the page that asks whether to sign out, naming the person if one is known. Both buttons
 * submit the same form and differ only in the value of choice, which tells the server what was
 * decided.
 */
import { formProof } from '../identity/visitor.ts';
import type { User } from '../records.ts';
import type { Call } from '../server/call.ts';
import type { Services } from '../services.ts';
import { frame, logo, person } from './frame.ts';
import { html, type Markup } from './markup.ts';
import { languageOf, textsFor } from './page-texts.ts';

export function signOutPage({
  call,
  services,
  known,
}: {
  call: Call;
  services: Services;
  known: User | undefined;
}): Markup {
  const texts = textsFor(call);
  // The second card starts hidden; the script swaps the cards a second after the form is
  // submitted. It looks both up as soon as it runs, so it must stand after them.
  const content = html`<section class="card" data-choice>
${logo}
<div class="intro"><h1>${texts.signOutQuestion}</h1><p>${texts.signOutMeaning}</p></div>
${known && person(known, services)}
<form class="actions" method="post" action="${call.url.pathname}${call.url.search}">
<input type="hidden" name="proof" value="${formProof(services)}">
<button class="button" name="choice" value="sign-out">${texts.signOut}</button>
<button class="button plain" name="choice" value="cancel">${texts.cancel}</button>
</form>
</section>
<section class="card" data-done hidden>
${logo}
<div class="intro" role="status"><h1 tabindex="-1">${texts.allDone}</h1><p>${texts.closePage}</p></div>
</section>
<script src="/return-to-app.js"></script>`;
  return frame(texts.signOut, content, { language: languageOf(call) });
}
