import { createRoot } from 'react-dom/client';
import { PanelApp, PanelPage } from '#webcommon/host/panel';
import { type SpinnerConfig, type SpinnerFormatter, selectedList, soundFiles } from '../model/index.ts';
import { spinnerApp } from '../spinner-app.ts';
import { SpinnerContext } from '../spinner-context.ts';
import { EditorPage } from './editor-page.tsx';
import { nameOnWheel, PanelSpinner, PanelSpinnerContext } from './panel-spinner.ts';
import { spinnerProgram } from './spinner-program.ts';
import { SpinnerWindow } from './spinner-window.tsx';
import { listNamed } from './voice-assistant.ts';

/** The Spinner on a classroom panel: in a floating window, or in the editor window of one. */
const panel = await PanelApp.begin(spinnerApp, spinnerProgram);
const own = new PanelSpinner(panel);
const { host, spinner } = own;
host.sounds.load(soundFiles);
if (!panel.isEditor) await own.askForLaunch();
/**
 * The list that the voice assistant asked for at the start. It applies only to the first teacher, not after a later
 * sign-in.
 */
const wish = own.launch?.name;
let isKnown = false;

function begin(config: SpinnerConfig, formatter: SpinnerFormatter): void {
  spinner.take(config, formatter);
  if (panel.isEditor) {
    spinner.openSurface(config, formatter);
    return;
  }
  // Later sign-ins don't register the window with the assistant again, and don't interrupt a spin.
  if (isKnown) return;
  isKnown = true;
  const wanted = wish && listNamed(spinner.store.getState(), wish);
  if (wanted && wanted.id !== selectedList(spinner.store.getState())?.id) spinner.selectList(wanted.id);
  own.assistant?.insert(nameOnWheel(spinner));
}

createRoot(document.getElementById('root')!).render(
  <SpinnerContext value={{ host, spinner }}>
    <PanelSpinnerContext value={own}>
      <PanelPage panel={panel} onRestored={begin} onChanged={(config, formatter) => spinner.take(config, formatter)}>
        {panel.isEditor ? <EditorPage /> : <SpinnerWindow />}
      </PanelPage>
    </PanelSpinnerContext>
  </SpinnerContext>,
);
