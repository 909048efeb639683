export const noDisplay: string;
export const noBrowser: string;
export function hasDisplay(): boolean;
export function installedBrowser(): string | undefined;
