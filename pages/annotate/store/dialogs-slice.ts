import type { Size } from '#common';
import { StoreSlice } from '../../store/store-slice.ts';

/** What asked for a picture: the camera button, or "Save" before Annotate closes. */
export type ScreenshotSource = 'toolbar' | 'modal';

export interface DialogsState {
  /** Annotate is to close, and there is ink that nobody has saved. */
  showAnnotateConfirm: boolean;
  /** A picture has been asked for, and is not being taken yet. */
  isPictureComing: boolean;
  /** The size of a picture that has been taken, and may still be on its way. */
  pictureSize: Size | undefined;
  /** The picture that can be cropped, as a data address; empty while there is none. */
  screenshot: string;
  screenshotSource: ScreenshotSource;
  /** The system asks where to save the picture. */
  isSaving: boolean;
  showClipboardNotification: boolean;
  /** The notice tells that the picture could not be written, not what became of a copy. */
  hasSavingFailed: boolean;
  /** Whether the last picture has reached the clipboard. */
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
