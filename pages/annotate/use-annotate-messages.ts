import { menuEvents } from '#bridge';
import { useDeskhostMessages } from '../messages/deskhost-message.ts';
import { finishSaving, receiveCapture } from './capture/screen-capture.ts';
import { closeAnnotate } from './close-annotate.ts';
import { storedPreferences } from './preferences/stored-preferences.ts';
import { annotateController, annotateStore } from './store/index.ts';

/** What the main process tells Annotate alone. */
export function useAnnotateMessages(): void {
  useDeskhostMessages((event) => {
    switch (event.msg) {
      case menuEvents.SHOW_ANNOTATE_DRAWINGS[0]:
        annotateController.open(storedPreferences.read);
        break;
      case menuEvents.ANNOTATE_SCREEN_CAPTURE_PERMISSION_WINDOW_CLOSED[0]:
        // Asked for from the launcher too, while Annotate is closed.
        if (!annotateStore.getState().controls.isControlBarClosed) annotateController.show(true);
        break;
      case menuEvents.ANNOTATE_SCREEN_CAPTURE_FINISHED[0]:
        receiveCapture(event.data);
        break;
      case menuEvents.ANNOTATE_SCREEN_CAPTURE_SAVE_FINISHED[0]:
        finishSaving(event.data);
        break;
      case menuEvents.CLOSE_ANNOTATE[0]:
        // Without the bar she is about to save a picture.
        if (annotateStore.getState().controls.showControls) closeAnnotate();
    }
  });
}
