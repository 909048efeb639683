import type { BridgedWindow } from '#bridge';
import { isLocaleRTL } from '#common';
import type { WidgetInstance } from '#hub';
import '../../../design/assets/noto-sans.css';

/** The splash screen of a widget: shown while it loads, and with an error message if it can't be opened. */
const { deskhostWidget } = window as BridgedWindow;
const splash = document.querySelector<HTMLElement>('#splash')!;
const picture = splash.querySelector('img')!;
const title = splash.querySelector('.name')!;

let shown: Partial<WidgetInstance> = {};

show(deskhostWidget?.config ?? {});
deskhostWidget?.onWidgetConfigUpdate((widget) => show(widget as WidgetInstance));

function show(widget: Partial<WidgetInstance>): void {
  shown = widget;
  const { name = '', icon, splashIcon = icon, locale = 'en', transparent = false, isLoaded, error } = widget;
  const root = document.documentElement;
  root.classList.toggle('clear', transparent);
  root.dir = isLocaleRTL(locale) ? 'rtl' : 'ltr';
  document.title = name;
  title.textContent = name;
  if (splashIcon && picture.src !== splashIcon) picture.src = splashIcon;
  splash.dataset.state = error ? 'failed' : isLoaded ? 'waiting' : 'loading';
  if (error) showFailure(widget).catch((failure) => console.error('The splash could not say what is wrong:', failure));
}

/** Loaded only after a failure, because the texts and React aren't needed otherwise. */
async function showFailure(widget: Partial<WidgetInstance>): Promise<void> {
  const { drawFailure } = await import('./failure.tsx');
  if (shown === widget) drawFailure(splash.querySelector('#failure')!, widget, deskhostWidget);
}
