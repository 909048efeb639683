import { createRoot } from 'react-dom/client';
import { PanelPage, PanelStart } from '#webcommon/host/panel';
import { type SpinnerConfig, type SpinnerFormatter, selectedList, soundFiles } from '../model/index.ts';
import { spinnerApp } from '../spinner-app.ts';
import { SpinnerContext } from '../spinner-context.ts';
import { EditorPage } from './editor-page.tsx';
import { nameOnWheel, PanelSpinner, PanelSpinnerContext } from './panel-spinner.ts';
import { spinnerProgram } from './spinner-program.ts';
import { SpinnerWindow } from './spinner-window.tsx';
import { listNamed } from './voice-assistant.ts';

/** The Spinner on a classroom panel: in a floating window, or in one that edits for it. */
const start = await PanelStart.begin(spinnerApp, spinnerProgram);
const panel = new PanelSpinner(start);
const { host, spinner } = panel;
host.sounds.load(soundFiles);
if (!start.isEditor) await panel.askForLaunch();

function begin(config: SpinnerConfig, formatter: SpinnerFormatter): void {
  spinner.take(config, formatter);
  if (start.isEditor) {
    spinner.openSurface(config, formatter);
    return;
  }
  const wanted = panel.launch?.name && listNamed(spinner.store.getState(), panel.launch.name);
  if (wanted && wanted.id !== selectedList(spinner.store.getState())?.id) spinner.selectList(wanted.id);
  panel.assistant?.insert(nameOnWheel(spinner));
}

createRoot(document.getElementById('root')!).render(
  <SpinnerContext value={{ host, spinner }}>
    <PanelSpinnerContext value={panel}>
      <PanelPage start={start} onRestored={begin} onChanged={(config, formatter) => spinner.take(config, formatter)}>
        {start.isEditor ? <EditorPage /> : <SpinnerWindow />}
      </PanelPage>
    </PanelSpinnerContext>
  </SpinnerContext>,
);
