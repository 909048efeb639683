export interface PolicyHosts {
  /** The page's real origin, which its policy calls 'self'. */
  real: string;
  /** The page's own host on the suite's server, with scheme and port. */
  own: string;
  /** Every host of the suite's server, with port, for example `*.tessaro.localhost:4000`. */
  all: string;
  /** The path of the shell's own resources, the same on every host. */
  path: string;
  nonce: string;
}

/** The server writes `frame-ancestors` itself, with the local names, and makes the page's requests safe. */
const dropped = new Set([
  'frame-ancestors',
  'upgrade-insecure-requests',
  'block-all-mixed-content',
  'report-uri',
  'report-to',
]);

/**
 * Translates a page's content security policy for the suite's server: what it allowed stays allowed under the local
 * names of the real hosts, what it forbade stays forbidden, and the shell's own script and sockets work.
 */
export function translatePolicy(header: string, hosts: PolicyHosts): string {
  return header
    .split(',')
    .map((policy) => translateOne(policy, hosts))
    .join(', ');
}

function translateOne(policy: string, hosts: PolicyHosts): string {
  const directives = new Map<string, string[]>();
  for (const part of policy.split(';')) {
    const [name, ...sources] = part.trim().split(/\s+/);
    const key = name?.toLowerCase();
    if (key && !dropped.has(key) && !directives.has(key)) directives.set(key, sources);
  }
  const fallback = directives.get('default-src');
  for (const [name, sources] of directives) {
    if (name.endsWith('-src') || name === 'form-action') directives.set(name, renameSources(sources, hosts));
  }
  for (const name of ['script-src', 'script-src-elem']) {
    const sources = directives.get(name) ?? (name === 'script-src' ? fallback : undefined);
    if (sources) directives.set(name, allowFirstScript(renameSources(sources, hosts), hosts));
  }
  const connections = directives.get('connect-src') ?? fallback;
  if (connections) {
    const own = [`${hosts.own}${hosts.path}`, `${hosts.own.replace(/^http/, 'ws')}${hosts.path}`];
    directives.set('connect-src', [...withoutNone(renameSources(connections, hosts)), ...own]);
  }
  return [...directives].map(([name, sources]) => [name, ...new Set(sources)].join(' ')).join('; ');
}

/**
 * The page's worker fetches for it, so the browser checks each response under the real name and again under the local
 * one.
 */
function renameSources(sources: readonly string[], { real, all, path }: PolicyHosts): string[] {
  if (withoutNone(sources).length === 0) return [...sources];
  const own = sources.some((source) => source.toLowerCase() === "'self'") ? [real] : [];
  return [...sources, ...own, `http://${all}${path}`, `ws://${all}${path}`];
}

/**
 * Allows the shell's script, which runs first. A nonce would disable 'unsafe-inline', so a list that relies on that
 * gets the script's address instead.
 */
function allowFirstScript(sources: readonly string[], { own, path, nonce }: PolicyHosts): string[] {
  const isStrict = sources.some((source) => /^'(nonce-|sha\d|strict-dynamic)/i.test(source));
  const isOpen = !isStrict && sources.some((source) => source.toLowerCase() === "'unsafe-inline'");
  return [...withoutNone(sources), isOpen ? `${own}${path}` : `'nonce-${nonce}'`];
}

function withoutNone(sources: readonly string[]): string[] {
  return sources.filter((source) => source.toLowerCase() !== "'none'");
}
