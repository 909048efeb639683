/** What a micro-app knows of the deployment. A site brings it with the page; the desktop suite hands it to the app. */
export interface AppConfig {
  /** The address of the maker's API. */
  QUILVANE_API_DOMAIN?: string;
  QUILVANE_API_KEY?: string;
}

declare global {
  var CONFIG: AppConfig | undefined;
}

export function addToConfig({ QUILVANE_API_DOMAIN, QUILVANE_API_KEY }: AppConfig): void {
  globalThis.CONFIG = { ...globalThis.CONFIG, QUILVANE_API_DOMAIN, QUILVANE_API_KEY };
}
