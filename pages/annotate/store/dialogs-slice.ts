import type { Size } from '#common';
import { StoreSlice } from '../../store/store-slice.ts';

/** What has requested the picture: the camera button, or "Save" before Annotate closes. */
export type ScreenshotSource = 'toolbar' | 'modal';

export interface DialogsState {
  /** Annotate is closing, and there is unsaved ink. */
  showAnnotateConfirm: boolean;
  /** A picture was requested, but isn't being taken yet. */
  isPictureComing: boolean;
  /** The size of the picture once it was taken, which may be before it has arrived. */
  pictureSize: Size | undefined;
  /** The picture to crop, as a data URL; empty if there is none. */
  screenshot: string;
  screenshotSource: ScreenshotSource;
  /** The system's save dialog is open. */
  isSaving: boolean;
  /** Whether the last picture was saved as a file. */
  hasSavedPicture: boolean;
  showClipboardNotification: boolean;
  /** The notice is about a picture that couldn't be saved, not about the clipboard. */
  hasSavingFailed: boolean;
  /** Whether the last picture was copied to the clipboard. */
  clipboardResult: boolean;
  shouldCloseAnnotateAfterClipboardNotificationClosed: boolean;
}

export const defaultDialogs: Readonly<DialogsState> = {
  showAnnotateConfirm: false,
  isPictureComing: false,
  pictureSize: undefined,
  screenshot: '',
  screenshotSource: 'toolbar',
  isSaving: false,
  hasSavedPicture: false,
  showClipboardNotification: false,
  hasSavingFailed: false,
  clipboardResult: false,
  shouldCloseAnnotateAfterClipboardNotificationClosed: false,
};

export class DialogsSlice extends StoreSlice<'dialogs', DialogsState> {
  readonly actions = {
    change: (dialogs: Partial<DialogsState>) => this.store.setState(dialogs),
    getState: () => this.store.getState(),
  };
}
