/*
 * Turns an e-mail address into a fixed set of colours and a hair cut, and draws such a set as an
 * SVG bust. The two steps meet only in the portrait object, so a portrait from elsewhere draws
 * equally well.
 */
import { createHash } from 'node:crypto';
import { html, type Markup } from './markup.ts';

/** The colours and shapes of a user's drawn picture. */
export interface Portrait {
  skin: string;
  hair: string;
  top: string;
  ground: string;
  cut: 'long' | 'short';
}

export function drawPortrait({ skin, hair, top, ground, cut }: Portrait): Markup {
  const back = html`<path d="M25 62V43a23 23 0 0 1 46 0v19c0 9-5 14-10 14H35c-5 0-10-5-10-14Z" fill="${hair}"/>`;
  const fringe =
    cut === 'long'
      ? html`<path d="M30 45c0-14 8-21 18-21s18 7 18 20c-9-1-16-5-20-11-3 6-8 10-16 12Z" fill="${hair}"/>`
      : html`<path d="M29 46c-3-16 6-25 19-25s23 8 19 25c-2-5-4-8-6-10-8 2-18 2-26 0-3 2-5 5-6 10Z" fill="${hair}"/>`;
  // Later shapes cover earlier ones: long back hair must come before the shoulders and face, the
  // fringe after the face. With a short cut the condition is false, which the template writes as
  // nothing.
  return html`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96" width="192" height="192">
<rect width="96" height="96" fill="${ground}"/>
${cut === 'long' && back}
<path d="M12 96c2-17 16-24 36-24s34 7 36 24Z" fill="${top}"/>
<path d="M40 60h16v13c0 5-4 8-8 8s-8-3-8-8Z" fill="${skin}"/>
<path d="M40 64c5 5 11 5 16 0v5c-5 4-11 4-16 0Z" fill="#000" opacity=".12"/>
<ellipse cx="48" cy="47" rx="17.5" ry="20" fill="${skin}"/>
${fringe}
<circle cx="41" cy="49" r="2" fill="#2b2030"/><circle cx="55" cy="49" r="2" fill="#2b2030"/>
<path d="M42 57.5c3.5 3.5 8.5 3.5 12 0" fill="none" stroke="#2b2030" stroke-width="1.8" stroke-linecap="round"/>
</svg>`;
}

/** Chooses a portrait for a new account. It is always the same for an e-mail address. */
export function portraitFor(email: string): Portrait {
  // The first four bytes of the hash pick the features. If a is 5, the skin is entry 5 % 4 = 1,
  // and the odd number gives long hair.
  const [a = 0, b = 0, c = 0, d = 0] = createHash('sha256').update(email.toLowerCase()).digest();
  // Changing a list's length or order changes which look an address gets.
  const one = (choices: readonly string[], number: number) => choices[number % choices.length]!;
  return {
    skin: one(['#f2c9a8', '#e0a57c', '#b97e56', '#8a5a3c'], a),
    hair: one(['#2a1e1c', '#6b4226', '#b8803f', '#8d8d93'], b),
    top: one(['#7d3f98', '#1573d4', '#008805', '#eb6a00'], c),
    ground: one(['#eed3ff', '#cfe6ff', '#d8f1da', '#ffe2c9'], d),
    cut: a % 2 ? 'long' : 'short',
  };
}
