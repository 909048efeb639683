import { SecureStorageConstant } from '#common';
import { AnnotateLifecycleEvent, trackAnnotateEvent } from '../annotate-events.ts';
import { bridged } from '../bridged-window.ts';
import { appActions } from '../store/index.ts';
import { storedPreferences } from './preferences/stored-preferences.ts';
import { annotateController } from './store/index.ts';

const { MODULE_ENGAGEMENT, ACTION_READ, ACTION_UPDATE, FILE_NOT_FOUND, SUCCESS } = SecureStorageConstant;

const { dialogs } = annotateController;

/** The teacher wants to close Annotate. Ink that nobody has saved is asked about, unless she wants no such question. */
export async function closeAnnotate(): Promise<void> {
  storedPreferences.send();
  annotateController.finishStrokes();
  if (annotateController.updateUnsavedChanges() && !(await wantsNoQuestion())) {
    dialogs.change({ showAnnotateConfirm: true });
  } else discardAndClose();
}

/** The ink goes, and the window with it. */
export function discardAndClose(): void {
  annotateController.close();
  leave();
  trackAnnotateEvent(AnnotateLifecycleEvent.CLOSE_ANNOTATE);
}

/** Only the window goes. */
export function leave(): void {
  const { deskhost } = bridged;
  deskhost?.setWindowEventHandlingState(true);
  deskhost?.closeAnnotate();
}

/** From now on this teacher's ink goes unasked when she closes Annotate. */
export async function askNoMore(): Promise<void> {
  const annotate = { doNotRemind: true, user_id: currentTeacher() };
  const record = JSON.stringify({ updatedAt: new Date().toISOString(), annotate });
  try {
    const answer = await bridged.deskhost?.secureStorageAction(MODULE_ENGAGEMENT, ACTION_UPDATE, record);
    if (answer !== SUCCESS) throw new Error(answer);
  } catch (error) {
    console.error('sendDataToMainProcess, Error:', error);
  }
}

/** Where that can't be known, she is asked. */
async function wantsNoQuestion(): Promise<boolean> {
  const teacher = currentTeacher();
  try {
    const answer = await bridged.deskhost?.secureStorageAction(MODULE_ENGAGEMENT, ACTION_READ, '');
    if (!answer || answer === FILE_NOT_FOUND) return false;
    const { annotate } = JSON.parse(answer) as { annotate?: { doNotRemind?: boolean; user_id?: string } };
    return annotate?.doNotRemind === true && teacher !== undefined && annotate.user_id === teacher;
  } catch (error) {
    console.error('Error reading secure storage:', error);
    return false;
  }
}

function currentTeacher(): string | undefined {
  return appActions.store.getState().menu.userProfileData?.userId;
}
