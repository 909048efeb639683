import { useEffect } from 'react';
import { useFormatter } from '#i18n/timer';
import { controlsIn, focusElement } from '#webcommon';
import { SettingsDrawer } from '../drawer/index.ts';
import { TimerElementIds } from '../element-id.ts';
import { installKeyboardNavigation } from '../keyboard/index.ts';
import { useTimerState } from '../timer-context.ts';
import { usePanelTimer } from './panel-timer.ts';
import './panel.css';

/** The window that edits the settings of a floating one. */
export function EditorPage() {
  const { formatMessage } = useFormatter();
  const { timer, window } = usePanelTimer();
  const isOpen = useTimerState(({ isEditDrawerMode }) => isEditDrawerMode);
  useEffect(() => {
    document.title = formatMessage({ id: 'settings.settings' });
  }, [formatMessage]);
  useEffect(() => installKeyboardNavigation(timer), [timer]);
  useEffect(() => {
    if (isOpen) focusElement(controlsIn([TimerElementIds.drawer])[0]);
    else void window.closeEditor();
  }, [isOpen, window]);
  return (
    <main id="main-container" className="timer-page panel-editor">
      {isOpen && <SettingsDrawer />}
    </main>
  );
}
