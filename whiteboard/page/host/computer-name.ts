/** How a browser tells of its system and of itself. The first that fits holds: most name others too. */
const systems = {
  CrOS: 'ChromeOS',
  Android: 'Android',
  iPhone: 'iPhone',
  iPad: 'iPad',
  Windows: 'Windows',
  Mac: 'macOS',
};
const programs = { 'Edg/': 'Edge', 'Firefox/': 'Firefox', 'Chrome/': 'Chrome', 'Safari/': 'Safari' };

/** What a teacher would call this computer, to tell it from her others. */
export function nameComputer(program?: string): string {
  return `${program ?? find(programs) ?? 'Web'} · ${find(systems) ?? 'Linux'}`;
}

function find(names: Readonly<Record<string, string>>): string | undefined {
  return Object.entries(names).find(([sign]) => navigator.userAgent.includes(sign))?.[1];
}
