import { bridged } from '../bridged-window.ts';
import { appActions } from '../store/index.ts';
import { annotateController, annotateStore } from './store/index.ts';

/** Hides the layer, but keeps the ink. The mini bar replaces the button that was pressed. */
export function hideAnnotate(): void {
  const eye = document.getElementById('button-visibility-hide') ?? document.getElementById('button-overflow');
  const { left: eyePosX = 0, top: eyePosY = 0 } = eye?.getBoundingClientRect() ?? {};
  const { theme } = annotateStore.getState().controls;
  annotateController.show(false);
  appActions.menu.setShowMenu(false);
  bridged.deskhost?.setWindowEventHandlingState(true);
  bridged.deskhost?.openAnnotateMiniBar({ eyePosX, eyePosY, theme });
}
