export function findBrowser(): string | undefined;
export function isWithin(version: string, range: string): boolean;
