import { resolve } from 'node:path';
import { answer, IpcChannel } from '#bridge';
import { URL_SCHEME, withoutQueryValues } from '#common';
import { shell } from '#platform/shell';
import { startMainLog } from '../log/index.ts';
import type { WindowManager } from '../windows/index.ts';
import { createComponents, type MachineServices } from './components.ts';
import { wireEvents } from './event-wiring.ts';
import { runReadySequence } from './ready-sequence.ts';
import { ShutdownSequence } from './shutdown-sequence.ts';

/** Creates the suite's components and starts them once the shell is ready. */
export function startApplication(surroundings: MachineServices): void {
  startMainLog();
  const { application, platform, power } = shell();
  answer(IpcChannel.GET_PROCESS_PLATFORM, () => platform);

  const components = createComponents(surroundings);
  const { windowManager, startupUrlHandler } = components;
  const shutdown = new ShutdownSequence(components);
  application.on('before-quit', (event) => shutdown.beforeQuit(event));
  // Registered first: the system may also shut down while the suite starts, or after a failed start.
  power.on('shutdown', () => shutdown.runShutdownSequence());
  registerScheme();
  application.on('second-instance', (argv) => followSecondInstance(windowManager, argv.at(-1) ?? ''));
  application.on('open-url', (url) => {
    console.log(`open-url: ${withoutQueryValues(url)}`);
    startupUrlHandler.updateOpenUrl(url);
    windowManager
      .handleRedirectUrl(url)
      .catch((error) => console.error('The opened address could not be dealt with:', error));
  });
  wireEvents(components);
  application.appendSwitch('enable-features', 'SharedArrayBuffer');
  application.appendSwitch('enable-gpu');
  application
    .whenReady()
    .then(() => runReadySequence(components))
    .catch((error) => console.error('Error starting the app:', error));
}

function followSecondInstance(windowManager: WindowManager, url: string): void {
  console.log(`second-instance: ${withoutQueryValues(url)}`);
  windowManager
    .handleRedirectUrl(url)
    .catch((error) => console.error('The address of the second start could not be dealt with:', error))
    .finally(() => {
      // On macOS the window keeps the focus only if it is opened through the menu.
      if (shell().platform === 'darwin') windowManager.menu.toggleWindowVisibilityFromSystemIcon('dock');
      else windowManager.restoreAndFocus();
    });
}

/**
 * Registers the suite's URL scheme. When it runs from the source folder, the system needs the program and the script.
 */
function registerScheme(): void {
  const { application } = shell();
  const [program, script] = application.argv;
  if (application.packaged) application.registerScheme(URL_SCHEME);
  else if (program && script) application.registerScheme(URL_SCHEME, { program, args: [resolve(script)] });
}
