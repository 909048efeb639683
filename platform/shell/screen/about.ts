import type { DrawnDesktop } from '#platform/shell/wire';
import { element } from './element.ts';
import { picture } from './icons.ts';

/** Shows the system's dialog about the application: its picture, name and version. */
export function showAbout(
  layer: HTMLElement,
  { applicationName, applicationVersion, applicationIcon, displays, primaryDisplay }: DrawnDesktop,
  closed: () => void,
): void {
  const dialog = element(
    'dialog',
    { className: 'about', ariaLabel: `About ${applicationName}` },
    picture(applicationIcon),
    element('h2', {}, applicationName),
    element('p', {}, `Version ${applicationVersion}`),
    element('form', { method: 'dialog' }, element('button', { type: 'submit' }, 'OK')),
  );
  dialog.addEventListener('close', () => {
    dialog.remove();
    closed();
  });
  const { x = 0, y = 0, width = 0, height = 0 } = displays.find(({ id }) => id === primaryDisplay)?.workArea ?? {};
  Object.assign(dialog.style, { left: `${x + width / 2}px`, top: `${y + height / 3}px` });
  layer.append(dialog);
  dialog.showModal();
}
