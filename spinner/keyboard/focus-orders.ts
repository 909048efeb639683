import { controlsIn } from '#webcommon';
import { ElementId } from '../element-id.ts';

interface Screen {
  /** Ids of the parts that it consists of. It is there as soon as one of them is. */
  parts: readonly string[];
  /** Selects the controls to which another key leads. */
  passedOver?: string;
  /** The keys that lead through its controls; the others are left to the screen and the browser. */
  keys: 'arrows and Tab' | 'arrows' | 'Tab';
}

/** What covers others comes first. */
const screens = {
  // In this order, whichever stands first.
  confirmation: { parts: [ElementId.confirmYesButton, ElementId.confirmNoButton], keys: 'arrows and Tab' },
  lists: { parts: [ElementId.spinnerListPopover], keys: 'Tab' },
  settings: { parts: [ElementId.editSettingsScreen], keys: 'arrows and Tab' },
  editor: { parts: [ElementId.addEditListScreen], passedOver: '[id^="existing-delete-"]', keys: 'arrows and Tab' },
  main: { parts: ['main-content'], keys: 'arrows' },
} as const satisfies Record<string, Screen>;

export type ScreenName = keyof typeof screens;

export function shownScreen(): ScreenName | undefined {
  return (Object.keys(screens) as ScreenName[]).find((name) =>
    screens[name].parts.some((id) => document.getElementById(id)),
  );
}

export function controlsOf(screen: ScreenName): HTMLElement[] {
  const { parts, passedOver }: Screen = screens[screen];
  return controlsIn(parts, passedOver);
}

export function leadsThrough(screen: ScreenName, key: string): boolean {
  return screens[screen].keys.includes(key === 'Tab' ? 'Tab' : 'arrows');
}
