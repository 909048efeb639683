/*
 * Builds the page for asking the class a question and delivers the script that runs in it. The
 * server only fills in the language, the texts and the name of the user; counting happens in the
 * browser, and the page has no form to send the counts back.
 */
import { userOfWhiteboard } from '../identity/visitor.ts';
import { asset, page } from '../server/answers.ts';
import type { Handler } from '../services.ts';
import script from './engagement.js?raw';
import { engagementTexts } from './engagement-texts.ts';
import { mark } from './frame.ts';
import { html } from './markup.ts';
import { languageOf } from './page-texts.ts';

/** The page of the engagement app, on which the teacher asks the class a question and counts the answers. */
export const engagementApp: Handler = (call, services) => {
  const language = languageOf(call);
  const texts = engagementTexts(language);
  // The script finds these parts by `li`, `data-answer`, `meter` and `output`, so they must change
  // together. The meter ends at 1 because the script sets shares, not counts.
  const answers = texts.answers.map(
    (answer) =>
      html`<li><button data-answer>${answer}</button><meter min="0" max="1" value="0" aria-label="${texts.shareOf(answer)}"></meter><output>0</output></li>`,
  );
  return page(html`<!doctype html>
<html lang="${language}" dir="${language === 'ar' ? 'rtl' : 'ltr'}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Dorovi Ziraz</title>
<link rel="icon" href="/quilvane.svg">
<link rel="stylesheet" href="/apps.css">
</head>
<body class="ask">
<header><b>${mark} Dorovi Ziraz</b><span class="space"></span><small role="status" data-status="${texts.offline}"></small><small>${userOfWhiteboard(call, services)?.displayName ?? texts.guest}</small><button data-help>${texts.help}</button></header>
<main>
<h1>${texts.ask}</h1>
<input class="question" aria-label="${texts.question}" value="${texts.example}" maxlength="200">
<ul>${answers}</ul>
<div><button data-reset>${texts.startAgain}</button></div>
</main>
<script src="/engagement.js"></script>
</body>
</html>`);
};

/**
 * The script is the same for all languages; its offline text comes from the page's `data-status`.
 */
export const engagementScript: Handler = () => asset('text/javascript', script);
