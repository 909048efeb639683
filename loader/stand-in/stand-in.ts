import type { BridgedWindow } from '#bridge';
import { AppMessageType } from '#common';

/** Stands where the Timer will be: shows every message of the host, and sends each that an app can send. */
const { deskhost } = window.parent as Window & BridgedWindow;
const messages = document.querySelector('ol')!;
const buttons = document.querySelector('nav')!;

window.addEventListener('message', ({ data }) => {
  const line = document.createElement('li');
  line.textContent = JSON.stringify(data);
  messages.append(line);
});

for (const [label, type] of Object.entries(AppMessageType)) {
  const button = document.createElement('button');
  button.textContent = label;
  button.addEventListener('click', () => send(type));
  buttons.append(button);
}

send(AppMessageType.AppLocale);
deskhost?.getWidgetWindowIds(window.name);
send(AppMessageType.AppReady);

function send(type: AppMessageType): void {
  window.parent.postMessage({ type, name: window.name }, location.origin);
}
