import { formProof } from '../identity/visitor.ts';
import { type Region, regions } from '../places.ts';
import type { Call } from '../server/call.ts';
import type { Services } from '../services.ts';
import { regionNames } from './account-choice.ts';
import { frame, logo } from './frame.ts';
import { html, type Markup } from './markup.ts';

export interface Registration {
  call: Call;
  services: Services;
  given?: URLSearchParams;
  problem?: string;
}

export function registerPage({ call, services, given, problem }: Registration): Markup {
  const value = (name: string) => given?.get(name) ?? '';
  const chosen: Region = (given?.get('region') as Region | null) ?? regions[call.stage];
  const content = html`<section class="card">
${logo}
<div class="intro"><h1>Create an account</h1><p>It works like a teacher’s own, and stays on this computer.</p></div>
${problem !== undefined && html`<p class="problem" role="alert">${problem}</p>`}
<form class="fields" method="post" action="${call.url.pathname}${call.url.search}">
<input type="hidden" name="proof" value="${formProof(services)}">
<div class="pair">
<label>First name<input name="first-name" value="${value('first-name')}" autocomplete="given-name" maxlength="100" required></label>
<label>Last name<input name="last-name" value="${value('last-name')}" autocomplete="family-name" maxlength="100"></label>
</div>
<label>E-mail address<input name="email" type="email" value="${value('email')}" autocomplete="email" maxlength="100" required></label>
<label>Where your data is kept<select name="region">
${Object.entries(regionNames).map(
  ([region, name]) => html`<option value="${region}"${region === chosen && html` selected`}>${name}</option>`,
)}
</select></label>
<div class="actions"><button class="button">Create account</button></div>
</form>
</section>`;
  return frame('Create an account', content);
}
