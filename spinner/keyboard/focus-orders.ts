import { controlsIn } from '#webcommon';
import { ElementId } from '../element-id.ts';

interface Screen {
  /** Ids of the elements that make up the screen. It is shown if any of them exists. */
  parts: readonly string[];
  /** Selector of controls that these keys skip. */
  passedOver?: string;
  /** Keys that move the focus through the screen's controls. Other keys are left to the screen and the browser. */
  keys: 'arrows and Tab' | 'arrows' | 'Tab';
}

/** Topmost first. */
const screens = {
  // The keyboard reaches Yes first, even where it stands second.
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
