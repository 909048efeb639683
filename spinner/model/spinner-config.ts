import type { ValueOf } from '#common';
import type { PanelPlace } from '#webcommon';
import type { Drafts } from './drafts.ts';
import type { SpinnerSettings } from './spinner-settings.ts';

/** What the drawer beside the wheel shows. */
export const EditWindow = { AddEditList: 'AddEditList', Settings: 'Settings', Empty: 'Empty' } as const;
export type EditWindow = ValueOf<typeof EditWindow>;

/** The settings of a Spinner window. The cloud stores the same record for the teacher. */
export interface SpinnerConfig extends PanelPlace {
  editWindow: EditWindow;
  addEditSpinner: ListSelection;
  spinnerList: SpinnerList[];
  /** Unfinished lists in the editors. They are kept apart because other programs read `spinnerList`. */
  drafts?: Drafts;
  /** An unfinished new list, stored by an older version. */
  newList?: NewList;
}

/** The contents of a list editor. */
export interface NewList {
  list_name: string;
  /** Empty for an untouched item. */
  titles: string[];
}

export interface ListSelection {
  selectedSpinnerListId: number;
  /** The list editor was last opened for an existing list. */
  isEdit: boolean;
  /** The list to select after a deletion. */
  lastSelectedId: number;
}

export interface SpinnerList {
  /** Time of creation. */
  id: number;
  list_name: string;
  list_value: SpinnerItem[];
  /** Time of the last selection or change. The menu shows the latest first. */
  last_accessed_date: number;
  /** Time of the last saved change. When copies are merged, the later one wins. */
  last_modified_date?: number;
  /** Deleted lists stay in the record, so that a copy from another window can't restore them. */
  is_deleted?: boolean;
  settings: SpinnerSettings;
  style: ColorTheme;
}

export interface SpinnerItem {
  title: string;
  color: string;
}

export interface ColorTheme {
  id: string;
  name?: string;
  colors?: string[];
  image?: string;
}

/** Maximum length of a list's name or an item. */
export const MAX_TEXT_LENGTH = 100;
