import { focusOrder } from '#webcommon';
import { ElementId } from '../element-id.ts';

interface Screen {
  /** The screen is there when this finds something. */
  shown: string;
  /** Ids and selectors of its controls, in the order in which the keys lead through them. */
  controls: readonly string[];
  /** The keys that lead through them; the others are left to the screen and the browser. */
  keys: 'arrows and Tab' | 'arrows' | 'Tab';
}

/** What covers others comes first. */
const screens = {
  confirmation: {
    shown: `#${ElementId.confirmYesButton}, #${ElementId.confirmNoButton}`,
    controls: [ElementId.confirmYesButton, ElementId.confirmNoButton],
    keys: 'arrows and Tab',
  },
  lists: {
    shown: `#${ElementId.spinnerListPopover}`,
    controls: [`#${ElementId.createInPopover}, .spinnerListRow, .spinnerEditIcon`],
    keys: 'Tab',
  },
  settings: {
    shown: `#${ElementId.editSettingsScreen}`,
    controls: [
      ElementId.closeEditMode,
      ElementId.settingsTab,
      ElementId.stylesTab,
      ElementId.celebrationSelect,
      ElementId.soundSelect,
      ElementId.spinDurationControl,
      ElementId.displaySelection,
      ElementId.noRepeat,
      '[id^="theme-style-rect-"]',
    ],
    keys: 'arrows and Tab',
  },
  import: {
    shown: `#${ElementId.importBackButton}`,
    controls: [
      ElementId.importBackButton,
      ElementId.downloadTemplateButton,
      ElementId.importNameInput,
      ElementId.browseFileButton,
      '.UploadCSV-upload .TavloUpload-content-success .TavloInteractiveIcon-root',
      '.UploadCSV-upload .TavloUpload-error .TavloLink',
      ElementId.cancelListButton,
      ElementId.saveListButton,
    ],
    keys: 'arrows and Tab',
  },
  editor: {
    shown: `#${ElementId.addEditListScreen}`,
    controls: [
      ElementId.importListButton,
      ElementId.listTitleInput,
      '[id^="existing-input-"]',
      ElementId.newItemInput,
      ElementId.addItemButton,
      ElementId.deleteListButton,
      ElementId.cancelListButton,
      ElementId.saveListButton,
    ],
    keys: 'arrows and Tab',
  },
  main: {
    shown: '#main-content',
    controls: [
      ElementId.spinButton,
      ElementId.spinnerListButton,
      ElementId.addWindowIcon,
      ElementId.settingsDrawerIcon,
    ],
    keys: 'arrows',
  },
} as const satisfies Record<string, Screen>;

export type ScreenName = keyof typeof screens;

export function shownScreen(): ScreenName | undefined {
  return (Object.keys(screens) as ScreenName[]).find((name) => document.querySelector(screens[name].shown));
}

export function controlsOf(screen: ScreenName): HTMLElement[] {
  return focusOrder(screens[screen].controls);
}

export function leadsThrough(screen: ScreenName, key: string): boolean {
  return screens[screen].keys.includes(key === 'Tab' ? 'Tab' : 'arrows');
}
