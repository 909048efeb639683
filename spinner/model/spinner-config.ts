import type { ValueOf } from '#common';
import type { PanelPlace } from '#webcommon';
import type { Drafts } from './drafts.ts';
import type { SpinnerSettings } from './spinner-settings.ts';

/** Which surface stands beside the wheel. */
export const EditWindow = { AddEditList: 'AddEditList', Settings: 'Settings', Empty: 'Empty' } as const;
export type EditWindow = ValueOf<typeof EditWindow>;

/** What a Spinner window keeps. The same record is the teacher's in the cloud. */
export interface SpinnerConfig extends PanelPlace {
  editWindow: EditWindow;
  addEditSpinner: ListSelection;
  spinnerList: SpinnerList[];
  /** What the editors hold. No other reader of the record takes it for lists. */
  drafts?: Drafts;
  /** Where an older version has left a list that is still being made. */
  newList?: NewList;
}

/** A list as it stands in its editor. */
export interface NewList {
  list_name: string;
  /** Empty for an item that nobody has written yet. */
  titles: string[];
}

export interface ListSelection {
  selectedSpinnerListId: number;
  /** The list editor was last opened on a list that existed. */
  isEdit: boolean;
  /** Where a deletion leads. */
  lastSelectedId: number;
}

export interface SpinnerList {
  /** The time at which it was made. */
  id: number;
  list_name: string;
  list_value: SpinnerItem[];
  /** Of the last choice or change; lists stand in this order, the latest first. */
  last_accessed_date: number;
  /** Of the last change that was kept. Where copies meet, the later one wins. */
  last_modified_date?: number;
  /** Deleted lists stay in the record, so that a copy in another window can't bring them back. */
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

/** Characters of a name or an item. */
export const MAX_TEXT_LENGTH = 100;
