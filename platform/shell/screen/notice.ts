import { element } from './element.ts';

/** One sentence in place of the desktop. The first one stays: what follows a farewell is only its echo. */
export function showNotice(text: string, again?: string): void {
  if (document.querySelector('.notice')) return;
  const notice = element('main', { className: 'notice', role: 'status' }, element('p', {}, text));
  if (again) notice.append(element('button', { type: 'button', onclick: () => location.reload() }, again));
  document.body.append(notice);
}
