/**
 * Returns the app that a page of the suite belongs to, by its path in the folder of the pages. Each app has a host name
 * of its own, so its windows share their storage, and can't access other apps'.
 */
export function appOfPage(path: string): string {
  const [, first = '', second = ''] = path.split('/');
  if (first === 'widgets' && /^[a-z0-9-]+$/.test(second)) return second;
  return first === 'spinner' || first === 'timer' ? first : 'pages';
}
