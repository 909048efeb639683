import { formProof } from '../identity/visitor.ts';
import type { Region } from '../places.ts';
import type { User } from '../records.ts';
import type { Call } from '../server/call.ts';
import type { Services } from '../services.ts';
import { frame, logo, portraitOf } from './frame.ts';
import { html, type Markup } from './markup.ts';

export interface AccountChoice {
  call: Call;
  services: Services;
  /** What the person goes on to. */
  app: string;
  /** Who is signed in with this browser already. */
  known: User | undefined;
}

/** The page where a sign-in happens: one picks a teacher. */
export function accountChoice({ call, services, app, known }: AccountChoice): Markup {
  const { pathname, search, href } = call.url;
  const register = `/oidc/register?${new URLSearchParams({ continue: pathname === '/oidc/login' ? (call.url.searchParams.get('continue') ?? '') : href })}`;
  const content = html`<section class="card" data-choice>
${logo}
<div class="intro"><h1>Sign in</h1><p>Choose the account for ${app}.</p></div>
<form class="accounts" method="post" action="${pathname}${search}">
<input type="hidden" name="proof" value="${formProof(services)}">
${services.file.records.users.map(
  (
    user,
  ) => html`<button class="account" name="account" value="${user.id}" data-name="${user.displayName}">${portraitOf(user, services)}
<span><b>${user.displayName}</b><small>${user.email}</small><small>${regionNames[user.region]}${user.id === known?.id && ', signed in'}</small></span></button>`,
)}
</form>
<p><a href="${register}">Create an account</a></p>
</section>
<section class="card" data-done hidden>
${logo}
<div class="intro" role="status"><h1 tabindex="-1">You’re signed in</h1><p>Go on in ${app}. You can close this page.</p></div>
</section>
<script src="/return-to-app.js"></script>`;
  return frame('Sign in', content);
}

export const regionNames: Readonly<Record<Region, string>> = {
  'us-east-2': 'United States',
  'eu-central-1': 'Europe',
};
