import { type Display, type ShellWindow, shell } from '#platform/shell';

const panelLabels = ['Stellivo', 'SV40-', 'SVMX-', 'SV20'];

/** The display on which the hub works: the maker's panel when one is there, else the one with the hub window. */
export class HubDisplayTargeting {
  currentDisplayIndex = 0;
  #hubWindow: ShellWindow | undefined;

  setHubWindow(window: ShellWindow | undefined): void {
    this.#hubWindow = window;
  }

  updateTargetDisplayId(): void {
    const { displays } = shell();
    const all = displays.all();
    const window = this.#hubWindow;
    const holder = window && !window.destroyed ? displays.matching(window.bounds()) : undefined;
    const indexOf = (display: Display | undefined) => all.findIndex(({ id }) => id === display?.id);
    const panel = all.findIndex(({ label }) => panelLabels.some((panelLabel) => label.startsWith(panelLabel)));
    const found = [panel, indexOf(holder), indexOf(displays.primary())].find((index) => index >= 0);
    this.currentDisplayIndex = all.length > 1 ? (found ?? 0) : 0;
  }

  getCurrentDisplay(): Display {
    const { displays } = shell();
    return displays.all()[this.currentDisplayIndex] ?? displays.primary();
  }
}

let targeting: HubDisplayTargeting | undefined;

/** The hub works on one display, so there is one of these. */
export function hubDisplayTargeting(): HubDisplayTargeting {
  targeting ??= new HubDisplayTargeting();
  return targeting;
}
