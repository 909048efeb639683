import { asset, page } from '../server/answers.ts';
import type { Handler } from '../services.ts';
import script from './engagement.js?raw';
import { mark } from './frame.ts';
import { html } from './markup.ts';
import { userOfApp } from './whiteboard.ts';

/** The page of the engagement app, on which the teacher asks the class a question and counts the answers. */
export const engagementApp: Handler = (call, services) =>
  page(html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Dorovi Ziraz</title>
<link rel="icon" href="/quilvane.svg">
<link rel="stylesheet" href="/apps.css">
</head>
<body class="ask">
<header><b>${mark} Dorovi Ziraz</b><span class="space"></span><small role="status" data-status></small><small>${userOfApp(call, services)?.displayName ?? 'Guest'}</small><button data-help>Help</button></header>
<main>
<h1>Ask your class</h1>
<input class="question" aria-label="Question" value="Did you understand today’s lesson?" maxlength="200">
<ul>${['Yes', 'Partly', 'Not yet'].map((answer) => html`<li><button data-answer>${answer}</button><meter min="0" max="1" value="0" aria-label="Share of “${answer}”"></meter><output>0</output></li>`)}</ul>
<div><button data-reset>Start again</button></div>
</main>
<script src="/engagement.js"></script>
</body>
</html>`);

export const engagementScript: Handler = () => asset('text/javascript', script);
