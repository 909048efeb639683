import { useEffect } from 'react';
import { useFormatter } from '#i18n/spinner';
import { controlsIn, focusElement } from '#webcommon';
import { installArrowKeys } from '#webcommon/host/panel';
import { EditScreen } from '../drawer/edit-screen.tsx';
import { AddEditList } from '../editor/index.ts';
import { installKeyboardNavigation } from '../keyboard/index.ts';
import { EditWindow } from '../model/index.ts';
import { useSpinnerState } from '../spinner-context.ts';
import { type SpinnerDataChangeMessage, usePanelSpinner } from './panel-spinner.ts';
import '../drawer/drawer.css';
import './panel.css';

/**
 * The window in which the teacher edits the settings or lists of a floating window. It closes when the editing is done.
 */
export function EditorPage() {
  const { formatMessage } = useFormatter();
  const own = usePanelSpinner();
  const { spinner, window } = own;
  const editWindow = useSpinnerState((state) => state.editWindow);
  useEffect(() => {
    document.title = formatMessage({ id: 'appTitle' });
  }, [formatMessage]);
  useEffect(() => {
    const removers = [
      installArrowKeys(['main-content'], (direction) => window.turnTo(direction)),
      installKeyboardNavigation(spinner),
    ];
    return () => {
      for (const remove of removers) remove();
    };
  }, [spinner, window]);
  useEffect(() => {
    if (editWindow === EditWindow.Empty) void window.closeEditor();
    return editWindow === EditWindow.AddEditList ? own.holdListEditor() : undefined;
  }, [editWindow, window, own]);
  useEffect(() => {
    // If a key or the remote control opened this window, move the focus into it.
    if (editWindow !== EditWindow.Empty && !document.hasFocus()) focusElement(controlsIn(['main-content'])[0]);
  }, [editWindow]);
  useEffect(
    () =>
      window.on('message', (message) => {
        const { isSettingsEditListClicked, isSpinTriggeredByVoiceAssistant } = message as SpinnerDataChangeMessage;
        if (isSettingsEditListClicked || isSpinTriggeredByVoiceAssistant) spinner.cancelEditing();
      }),
    [spinner, window],
  );
  if (editWindow === EditWindow.Empty) return null;
  return (
    <main id="main-content" className="panel-editor">
      {editWindow === EditWindow.Settings ? <EditScreen /> : <AddEditList />}
    </main>
  );
}
