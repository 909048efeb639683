import { element } from './element.ts';

/** Replaces the desktop by a message. Later messages are ignored, because they only result from the first problem. */
export function showNotice(text: string, again?: string): void {
  if (document.querySelector('.notice')) return;
  const notice = element('main', { className: 'notice', role: 'status' }, element('p', {}, text));
  if (again) notice.append(element('button', { type: 'button', onclick: () => location.reload() }, again));
  document.body.append(notice);
}
