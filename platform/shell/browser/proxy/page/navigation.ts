import { isExternal, shellPath } from '#platform/shell/wire';

/**
 * Handles navigation to another host, which needs a ticket from the page's own host. A request doesn't tell whether it
 * comes from a window's page or a framed one, so a window's page sets a cookie when it is left.
 */
export function proxyNavigation(): void {
  const isWindow = window !== window.top && window.parent === window.top;
  const writeCookie = Object.getOwnPropertyDescriptor(Document.prototype, 'cookie')?.set;
  const mark = () => {
    if (isWindow) writeCookie?.call(document, 'tessaro-leaving=1; path=/; max-age=5; samesite=strict');
  };
  navigation.addEventListener('navigate', (event) => {
    const { destination, hashChange, downloadRequest, formData } = event;
    if (hashChange || downloadRequest !== null || destination.sameDocument) return;
    const url = new URL(destination.url);
    if (/^(blob|data|about|javascript):$/.test(url.protocol)) return;
    mark();
    if (url.host === location.host || (!isExternal(url) && url.hostname.endsWith('.localhost'))) return;
    if (!event.cancelable) return;
    event.preventDefault();
    const way = `${shellPath}go?to=${encodeURIComponent(destination.url)}`;
    // In a new task, because a page can't navigate again inside the event of a navigation.
    setTimeout(() => {
      if (formData) submit(way, formData);
      else if (event.navigationType === 'replace') location.replace(way);
      else location.assign(way);
    });
  });
}

function submit(way: string, fields: FormData): void {
  const form = document.createElement('form');
  Object.assign(form, { method: 'post', action: way, hidden: true });
  for (const [name, value] of fields) {
    const input = document.createElement('input');
    input.name = name;
    if (typeof value === 'string') Object.assign(input, { type: 'hidden', value });
    else {
      const files = new DataTransfer();
      files.items.add(value);
      Object.assign(input, { type: 'file', files: files.files });
      form.enctype = 'multipart/form-data';
    }
    form.append(input);
  }
  document.documentElement.append(form);
  form.submit();
  form.remove();
}
