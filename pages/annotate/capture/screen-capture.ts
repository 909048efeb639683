import type { SaveOutcome } from '#bridge';
import type { Size } from '#common';
import { bridged } from '../../bridged-window.ts';
import { leave } from '../close-annotate.ts';
import { annotateController, annotateStore, type ScreenshotSource } from '../store/index.ts';

const { controls, dialogs } = annotateController;

/** Takes a picture of the screen with the ink, but without the bar. */
export async function captureScreen(screenshotSource: ScreenshotSource): Promise<void> {
  dialogs.change({
    showAnnotateConfirm: false,
    screenshotSource,
    isPictureComing: true,
    pictureSize: undefined,
    hasSavedPicture: false,
  });
  controls.setShowControls(false);
  await painted();
  bridged.deskhost?.startAnnotateScreenCapture();
}

/** Removes the notice that a picture is being taken, so that it isn't in the picture. */
export function clearScreen(): void {
  dialogs.change({ isPictureComing: false });
}

/** Opens the dialog before the picture has arrived, because that takes a while. */
export function expectCapture(pictureSize: Size): void {
  if (annotateStore.getState().controls.showControls) return;
  annotateController.show(false);
  dialogs.change({ pictureSize });
}

export function receiveCapture(screenshot: string): void {
  // The teacher has returned to her ink meanwhile.
  if (annotateStore.getState().controls.showControls) return;
  annotateController.show(false);
  dialogs.change({ screenshot, isSaving: false });
}

export function savePicture(picture: string): void {
  if (dialogs.getState().isSaving) return;
  dialogs.change({ isSaving: true });
  bridged.deskhost?.annotateScreenCaptureFinished(picture);
}

/** If nothing was saved, the crop dialog stays open. */
export function finishSaving({ saved, failed = false }: SaveOutcome): void {
  const { screenshotSource, screenshot } = dialogs.getState();
  dialogs.change({ isSaving: false });
  if (failed) dialogs.change({ hasSavingFailed: true, showClipboardNotification: true });
  if (!saved || !screenshot) return;
  dialogs.change({ screenshot: '', pictureSize: undefined, hasSavedPicture: true });
  annotateController.resetUnsavedChanges();
  if (screenshotSource === 'toolbar') returnToInk();
  else {
    annotateController.close();
    leave();
  }
}

export async function copyPicture(picture: string): Promise<void> {
  const copied = await bridged.deskhost?.annotateScreenCaptureCopyToClipboard(picture).catch(() => false);
  const clipboardResult = copied === true;
  const { screenshotSource, screenshot } = dialogs.getState();
  dialogs.change({ clipboardResult, hasSavingFailed: false, showClipboardNotification: true });
  // If there is no picture any more, the teacher has returned to her ink meanwhile.
  if (!clipboardResult || !screenshot) return;
  dialogs.change({ screenshot: '', pictureSize: undefined });
  // The ink is still unsaved: the next copied text replaces the picture on the clipboard.
  if (screenshotSource === 'toolbar') annotateController.show(true);
  else {
    annotateController.close();
    dialogs.change({ shouldCloseAnnotateAfterClipboardNotificationClosed: true });
  }
}

/** Returns to the ink without saving a picture. */
export function cancelCapture(): void {
  dialogs.change({ screenshot: '', pictureSize: undefined });
  returnToInk();
}

/**
 * Shows the ink again, and focuses the button that started the capture. On a short bar that is in the overflow popup.
 */
async function returnToInk(): Promise<void> {
  annotateController.show(true);
  await painted();
  const id = dialogs.getState().screenshotSource === 'toolbar' ? 'button-screenshot' : 'button-close';
  (document.getElementById(id) ?? document.getElementById('button-overflow'))?.focus();
}

function painted(): Promise<void> {
  return new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(() => resolve())));
}
