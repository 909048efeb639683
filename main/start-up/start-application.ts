import { resolve } from 'node:path';
import { answer, IpcChannel } from '#bridge';
import { SecureStorageConstant, URL_SCHEME, withoutQueryValues } from '#common';
import { shell } from '#platform/shell';
import { IdentityManager, SignOutManager } from '../account/index.ts';
import { FeatureFlagManager } from '../features/index.ts';
import { FinishingJobs } from '../finishing/index.ts';
import { startMainLog } from '../log/index.ts';
import { LoginItemManager } from '../login-item/index.ts';
import { AppMenu, SystemTray } from '../menus/index.ts';
import { ThirdPartyAppWindow } from '../micro-apps/index.ts';
import { answerStorageRequest } from '../storage/index.ts';
import { VersionManager } from '../versions/index.ts';
import { AmpliroWindow, grantPermissions, ZenthraManager, ZenthraWindow } from '../web-apps/index.ts';
import { WindowManager } from '../windows/index.ts';
import { wireEvents } from './event-wiring.ts';
import { runReadySequence } from './ready-sequence.ts';
import { ShutdownSequence } from './shutdown-sequence.ts';
import { StartupUrlHandler } from './startup-url-handler.ts';

/** Makes what lives as long as the process, each with what it needs, and starts it once the shell is ready. */
export function startApplication(): void {
  startMainLog();
  const { application, platform, power } = shell();
  answer(IpcChannel.GET_PROCESS_PLATFORM, () => platform);

  const finishingJobs = new FinishingJobs();
  const featureFlagManager = new FeatureFlagManager();
  const identityManager = IdentityManager.getInstance();
  const versionManager = new VersionManager();
  const signOutManager = new SignOutManager(identityManager);
  const windowManager = new WindowManager({
    identityManager,
    signOutManager,
    versionManager,
    finishingJobs,
    toggleDebugFeatureFlag: (input) => featureFlagManager.toggleDebugFeatureFlag(input),
  });
  const zenthraManager = new ZenthraManager(identityManager);
  const webApps = { windowManager, identityManager, zenthraManager };
  const zenthraWindow = new ZenthraWindow({ ...webApps, finishingJobs });
  new AmpliroWindow(webApps);
  grantPermissions();
  const thirdPartyAppWindow = new ThirdPartyAppWindow({ windowManager, identityManager, finishingJobs });
  answer(IpcChannel.SECURE_STORAGE_ACTION, (sender, module, ...request) =>
    module === SecureStorageConstant.MODULE_ENGAGEMENT
      ? thirdPartyAppWindow.answerStorage(sender, ...request)
      : answerStorageRequest(module, ...request),
  );
  const appMenu = new AppMenu(windowManager);
  const systemTray = new SystemTray(windowManager);
  const loginItemManager = new LoginItemManager();
  const startupUrlHandler = new StartupUrlHandler(URL_SCHEME, true);
  const components = {
    featureFlagManager,
    identityManager,
    versionManager,
    signOutManager,
    windowManager,
    zenthraManager,
    zenthraWindow,
    appMenu,
    systemTray,
    loginItemManager,
    startupUrlHandler,
  };

  const shutdown = new ShutdownSequence({ windowManager, finishingJobs });
  application.on('before-quit', (event) => shutdown.beforeQuit(event));
  // At once: a system that ends while the suite starts, or after a start that failed, waits for it too.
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
      // On macOS only the menu's own way keeps the focus that the window gets.
      if (shell().platform === 'darwin') windowManager.menu.toggleWindowVisibilityFromSystemIcon('dock');
      else windowManager.restoreAndFocus();
    });
}

/** Started from the source folder, the system must be told the program and the script; without a script nothing. */
function registerScheme(): void {
  const { application } = shell();
  const [program, script] = application.argv;
  if (application.packaged) application.registerScheme(URL_SCHEME);
  else if (program && script) application.registerScheme(URL_SCHEME, { program, args: [resolve(script)] });
}
