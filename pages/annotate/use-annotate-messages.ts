import { useEffect } from 'react';
import { type AnnotateActivity, menuEvents } from '#bridge';
import { bridged } from '../bridged-window.ts';
import { useDeskhostMessages } from '../messages/deskhost-message.ts';
import { clearScreen, expectCapture, finishSaving, receiveCapture } from './capture/screen-capture.ts';
import { closeAnnotate } from './close-annotate.ts';
import { storedPreferences } from './preferences/stored-preferences.ts';
import { type AnnotateState, annotateController, annotateStore, useAnnotateStore } from './store/index.ts';

/** Handles the messages of the main process that only Annotate needs. */
export function useAnnotateMessages(): void {
  useDeskhostMessages((event) => {
    switch (event.msg) {
      case menuEvents.SHOW_ANNOTATE_DRAWINGS[0]:
        annotateController.open(storedPreferences.read);
        break;
      case menuEvents.ANNOTATE_SCREEN_CAPTURE_PERMISSION_WINDOW_CLOSED[0]:
        // The launcher asks for this permission, too, while Annotate is closed.
        if (!annotateStore.getState().controls.isControlBarClosed) annotateController.show(true);
        break;
      case menuEvents.ANNOTATE_SCREEN_CAPTURE_READY[0]:
        clearScreen();
        break;
      case menuEvents.ANNOTATE_SCREEN_CAPTURE_TAKEN[0]:
        expectCapture(event.data);
        break;
      case menuEvents.ANNOTATE_SCREEN_CAPTURE_FINISHED[0]:
        receiveCapture(event.data);
        break;
      case menuEvents.ANNOTATE_SCREEN_CAPTURE_SAVE_FINISHED[0]:
        finishSaving(event.data);
        break;
      case menuEvents.CLOSE_ANNOTATE[0]:
        // The teacher is already being asked, but the main process still needs an answer.
        if (activityOf(annotateStore.getState()) === 'deciding') report('deciding');
        else closeAnnotate();
    }
  });
  const activity = useAnnotateStore(activityOf);
  const hasInk = useAnnotateStore((state) => state.hasUnsavedChanges);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the ink is reported too
  useEffect(() => report(activity), [activity, hasInk]);
  useEffect(() => (hasInk ? askBeforeUnload() : undefined), [hasInk]);
}

/** In a browser, the teacher could close or reload the page with everything that she has drawn. */
function askBeforeUnload(): () => void {
  const ask = (event: BeforeUnloadEvent) => event.preventDefault();
  window.addEventListener('beforeunload', ask);
  return () => window.removeEventListener('beforeunload', ask);
}

function report(activity: AnnotateActivity): void {
  bridged.deskhost?.onAnnotateStateChange(activity, annotateStore.getState().hasUnsavedChanges);
}

/** Without the bar, the teacher is saving a picture or has closed Annotate. */
function activityOf({ controls, dialogs }: AnnotateState): AnnotateActivity {
  return controls.showControls && !dialogs.showAnnotateConfirm ? 'drawing' : 'deciding';
}
