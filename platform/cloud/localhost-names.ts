import dns, { type LookupAddress, type LookupOptions } from 'node:dns';

type Callback = (error: Error | null, address: string | LookupAddress[], family?: number) => void;

let known = false;

/**
 * Makes names below `localhost` resolve to this machine. Browsers do that by themselves, but Node.js asks the system's
 * resolver, which doesn't know these names on many machines. Other names are looked up as before.
 */
export function resolveLocalhostNames(): void {
  if (known) return;
  known = true;
  const lookup = dns.lookup as unknown as (name: string, options: unknown, callback?: Callback) => void;
  const lookupHere = (name: string, options: LookupOptions | Callback, callback?: Callback) => {
    if (!name.toLowerCase().endsWith('.localhost')) return lookup(name, options, callback);
    const answer = typeof options === 'function' ? options : callback;
    const all = typeof options === 'object' && options.all;
    process.nextTick(() => {
      if (all) answer?.(null, [{ address: '127.0.0.1', family: 4 }]);
      else answer?.(null, '127.0.0.1', 4);
    });
  };
  Object.assign(dns, { lookup: lookupHere });
}
