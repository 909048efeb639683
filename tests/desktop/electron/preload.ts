/** Electron's module as the sandbox of a preload has it. The text runs in the page. */
export const preloadModule = `(name) => {
  if (name !== 'electron') throw new Error('module not found: ' + name);
  const known = window[Symbol.for('stand-in-module')];
  if (known) return known;
  const listeners = new Map();
  const unpack = (v) => v && v.$bytes !== undefined ? Uint8Array.from(atob(v.$bytes), (c) => c.charCodeAt(0)) : Array.isArray(v) ? v.map(unpack) : v && typeof v === 'object' ? Object.fromEntries(Object.entries(v).map(([k, x]) => [k, unpack(x)])) : v;
  const pack = (v) => {
    if (ArrayBuffer.isView(v)) {
      let text = '';
      const bytes = new Uint8Array(v.buffer, v.byteOffset, v.byteLength);
      for (let at = 0; at < bytes.length; at += 8192) text += String.fromCharCode(...bytes.subarray(at, at + 8192));
      return { $bytes: btoa(text) };
    }
    return Array.isArray(v) ? v.map(pack) : v && typeof v === 'object' ? Object.fromEntries(Object.entries(v).map(([k, x]) => [k, pack(x)])) : v;
  };
  Object.defineProperty(window, Symbol.for('stand-in'), { value: ([channel, args]) => {
    for (const listener of listeners.get(channel) ?? []) listener({}, ...unpack(args));
  } });
  const ipcRenderer = {
    on: (channel, listener) => void listeners.set(channel, [...(listeners.get(channel) ?? []), listener]),
    send: (channel, ...args) => void standInAsk('send', channel, pack(structuredClone(args))),
    invoke: async (channel, ...args) => unpack(await standInAsk('invoke', channel, pack(structuredClone(args)))),
  };
  // As in Electron, only cloneable values cross the bridge, and a function arrives as a proxy that calls the original.
  const cross = (value) => {
    if (typeof value === 'function') return (...args) => cross(value(...args.map(cross)));
    if (value instanceof Promise) return value.then(cross, (error) => { throw new Error(error.message); });
    if (Array.isArray(value)) return Object.freeze(value.map(cross));
    if (value !== null && typeof value === 'object' && Object.getPrototypeOf(value) === Object.prototype)
      return Object.freeze(Object.fromEntries(Object.entries(value).map(([key, part]) => [key, cross(part)])));
    return structuredClone(value);
  };
  const contextBridge = { exposeInMainWorld: (key, api) => Object.defineProperty(window, key, { value: cross(api), enumerable: true }) };
  const module = { contextBridge, ipcRenderer };
  Object.defineProperty(window, Symbol.for('stand-in-module'), { value: module });
  return module;
}`;
