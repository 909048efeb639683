/** The header by which the proxy knows whose request it has. The page and the servers never see it. */
export const pageNumber = 'x-stand-in-page';

/** The part of a page that the proxy uses. */
export interface ContentsOfPage {
  readonly id: number;
  readonly partition: string | undefined;
  emit(event: string, ...args: unknown[]): boolean;
  /** Called when the page itself navigates, not when the main process loads an address. */
  mayNavigate(url: string): boolean;
  takeFirstHeaders(url: string): Record<string, string> | undefined;
}

export const pages = new Map<number, ContentsOfPage>();
