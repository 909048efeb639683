import type { SaveOutcome } from '#bridge';
import type { Size } from '#common';
import { bridged } from '../../bridged-window.ts';
import { leave } from '../close-annotate.ts';
import { annotateController, annotateStore, type ScreenshotSource } from '../store/index.ts';

const { controls, dialogs } = annotateController;

/** A picture of the screen with the ink, but without the bar. */
export async function captureScreen(screenshotSource: ScreenshotSource): Promise<void> {
  dialogs.change({ showAnnotateConfirm: false, screenshotSource, isPictureComing: true, pictureSize: undefined });
  controls.setShowControls(false);
  await painted();
  bridged.deskhost?.startAnnotateScreenCapture();
}

/** What says that a picture is coming must not be in it. */
export function clearScreen(): void {
  dialogs.change({ isPictureComing: false });
}

/** The dialog opens at once: the picture takes a while to arrive. */
export function expectCapture(pictureSize: Size): void {
  if (annotateStore.getState().controls.showControls) return;
  annotateController.show(false);
  dialogs.change({ pictureSize });
}

export function receiveCapture(screenshot: string): void {
  // She did not wait for it.
  if (annotateStore.getState().controls.showControls) return;
  annotateController.show(false);
  dialogs.change({ screenshot, isSaving: false });
}

export function savePicture(picture: string): void {
  if (dialogs.getState().isSaving) return;
  dialogs.change({ isSaving: true });
  bridged.deskhost?.annotateScreenCaptureFinished(picture);
}

/** When nothing was saved, the crop dialog still stands there. */
export function finishSaving({ saved, failed = false }: SaveOutcome): void {
  const { screenshotSource, screenshot } = dialogs.getState();
  dialogs.change({ isSaving: false });
  if (failed) dialogs.change({ hasSavingFailed: true, showClipboardNotification: true });
  if (!saved || !screenshot) return;
  dialogs.change({ screenshot: '', pictureSize: undefined });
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
  // Without a picture she has gone back to her ink in the meantime.
  if (!clipboardResult || !screenshot) return;
  dialogs.change({ screenshot: '', pictureSize: undefined });
  annotateController.resetUnsavedChanges();
  if (screenshotSource === 'toolbar') annotateController.show(true);
  else {
    annotateController.close();
    dialogs.change({ shouldCloseAnnotateAfterClipboardNotificationClosed: true });
  }
}

/** Back to the ink, whatever asked for the picture. */
export function cancelCapture(): void {
  dialogs.change({ screenshot: '', pictureSize: undefined });
  returnToInk();
}

/** The button that led to the picture has the focus again. On a short bar it stands in a popup. */
async function returnToInk(): Promise<void> {
  annotateController.show(true);
  await painted();
  const id = dialogs.getState().screenshotSource === 'toolbar' ? 'button-screenshot' : 'button-close';
  (document.getElementById(id) ?? document.getElementById('button-overflow'))?.focus();
}

function painted(): Promise<void> {
  return new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(() => resolve())));
}
