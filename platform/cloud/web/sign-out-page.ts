import { formProof } from '../identity/visitor.ts';
import type { User } from '../records.ts';
import type { Call } from '../server/call.ts';
import type { Services } from '../services.ts';
import { frame, logo, person } from './frame.ts';
import { html, type Markup } from './markup.ts';

export function signOutPage({
  call,
  services,
  known,
}: {
  call: Call;
  services: Services;
  known: User | undefined;
}): Markup {
  const content = html`<section class="card" data-choice>
${logo}
<div class="intro"><h1>Sign out?</h1><p>This signs you out of all Quilvane apps on this computer.</p></div>
${known && person(known, services)}
<form class="actions" method="post" action="${call.url.pathname}${call.url.search}">
<input type="hidden" name="proof" value="${formProof(services)}">
<button class="button" name="choice" value="sign-out">Sign out</button>
<button class="button plain" name="choice" value="cancel">Cancel</button>
</form>
</section>
<section class="card" data-done hidden>
${logo}
<div class="intro" role="status"><h1 tabindex="-1">That’s all</h1><p>You can close this page.</p></div>
</section>
<script src="/return-to-app.js"></script>`;
  return frame('Sign out', content);
}
