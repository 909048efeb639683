/**
 * Lets this process reach names below `localhost`. They always mean this machine, and browsers know it, but Node.js asks
 * the system's resolver, which on many machines doesn't. All other names are looked up as before.
 */
export declare function resolveLocalhostNames(): void;
