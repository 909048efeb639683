/**
 * Parts of the browser's user agent with the names to show. The first match counts, because most browsers also name
 * others.
 */
const systems = {
  CrOS: 'ChromeOS',
  Android: 'Android',
  iPhone: 'iPhone',
  iPad: 'iPad',
  Windows: 'Windows',
  Mac: 'macOS',
};
const programs = { 'Edg/': 'Edge', 'Firefox/': 'Firefox', 'Chrome/': 'Chrome', 'Safari/': 'Safari' };

/** A name that lets the teacher tell this computer from her others. */
export function nameComputer(program?: string): string {
  return `${program ?? find(programs) ?? 'Web'} · ${find(systems) ?? 'Linux'}`;
}

function find(names: Readonly<Record<string, string>>): string | undefined {
  return Object.entries(names).find(([sign]) => navigator.userAgent.includes(sign))?.[1];
}
