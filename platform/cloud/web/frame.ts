/*
 * Wraps content in a complete HTML page with head, optional bar and translated footer, and
 * supplies the pieces that pages put into it. The pieces build on each other: the logo contains
 * the mark, and a person's entry contains the portrait. They return markup rather than text, so
 * they can be nested in other templates.
 */
import type { User } from '../records.ts';
import type { Services } from '../services.ts';
import { html, type Markup } from './markup.ts';
import { textsIn } from './page-texts.ts';
import { pictureAddress } from './pictures.ts';

/** Returns a page with the styles and the footer that all the maker's pages have. */
export function frame(
  title: string,
  content: Markup,
  { narrow = true, bar, language = 'en' }: { narrow?: boolean; bar?: Markup; language?: string } = {},
): Markup {
  return html`<!doctype html>
<html lang="${language}" dir="${language === 'ar' ? 'rtl' : 'ltr'}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} – Quilvane</title>
<link rel="icon" href="/quilvane.svg">
<link rel="stylesheet" href="/quilvane.css">
</head>
<body class="${narrow ? 'narrow' : ''}">
${bar}
<main>${content}</main>
<footer>${textsIn(language).footer}</footer>
</body>
</html>`;
}

/**
 * Passes no options, so a message page is narrow, has no bar and gets an English footer.
 */
export function messagePage(title: string, text: string): Markup {
  return frame(
    title,
    html`<section class="card">${logo}<div class="intro"><h1>${title}</h1><p>${text}</p></div></section>`,
  );
}

/**
 * Hidden from screen readers, since the pages set a name in text beside it.
 */
export const mark = html`<svg viewBox="0 0 32 32" aria-hidden="true"><path d="M16 3a13 13 0 1 0 7.5 23.6L28 30l-1.6-6.7A13 13 0 0 0 16 3Z" fill="#7d3f98"/><path d="M10 21c1-7 5-11 12-12-1 7-5 11-10 11.4L10 21Z" fill="#fff"/><path d="m10 22 8-9" stroke="#7d3f98" stroke-width="1.4" stroke-linecap="round"/></svg>`;

export const logo = html`<span class="logo">${mark}Quilvane</span>`;

/**
 * The empty `alt` marks the picture as decoration, so it tells a screen reader nothing about whose
 * it is.
 */
export function portraitOf({ id }: User, services: Services): Markup {
  return html`<img class="portrait" src="${pictureAddress(id, services)}" alt="">`;
}

export function person(user: User, services: Services): Markup {
  return html`<div class="person">${portraitOf(user, services)}<span><b>${user.displayName}</b><small>${user.email}</small></span></div>`;
}
