import { shell } from '#platform/shell';
import { detectOpenAtLogin, endOpenAtLoginPhase } from '../login-item/index.ts';
import type { Components } from './components.ts';

/** How long windows stay in the background after a start at login. */
const OPEN_AT_LOGIN_PHASE = 4000;

/**
 * Starts everything that needs the shell. If a step fails, the later ones are skipped, and what has started keeps
 * running.
 */
export async function runReadySequence(components: Components): Promise<void> {
  const { startupUrlHandler, windowManager, thirdPartyAppManager, systemTray } = components;
  const { panelDeviceManager, inkNativeMain, updateManager } = components;
  const { loginItemManager, zenthraManager, signOutManager, telemetryManager, dataRefreshManager } = components;
  const { application, platform } = shell();
  try {
    if (platform === 'win32') application.setUserModelId('vad.oririrazerezi.tessaro.default');
    detectOpenAtLogin();
    startupUrlHandler.updateCommandLineArgs();
    await windowManager.initialize(await startupUrlHandler.getStartupUrl());
    panelDeviceManager.initialize();
    inkNativeMain.initialize();
    thirdPartyAppManager
      .initialize()
      .catch((error) => console.error('What else is installed could not be found out:', error));
    telemetryManager.initialize().catch((error) => console.error('Usage events could not be set up:', error));
    systemTray.initialize();
    updateManager.initialize();
    updateManager.checkForUpdates().catch((error) => console.error('Updates could not be looked for:', error));
    loginItemManager.initialize().catch((error) => console.error('The login item could not be settled:', error));
    zenthraManager.initialize();
    signOutManager.startWatchingFile();
    dataRefreshManager.initialize(windowManager);
  } catch (error) {
    console.error('Error starting the app:', error);
  } finally {
    setTimeout(endOpenAtLoginPhase, OPEN_AT_LOGIN_PHASE);
  }
}
