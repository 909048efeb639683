import { answer, IpcChannel } from '#bridge';
import { SecureStorageConstant, URL_SCHEME } from '#common';
import type { UsbBus } from '#platform/panel';
import type { Updater } from '#platform/updater';
import { DataRefreshManager, IdentityManager, SignOutManager } from '../account/index.ts';
import { AnnotateLayer } from '../annotate/index.ts';
import { ThirdPartyAppManager } from '../companion/index.ts';
import { FeatureFlagManager } from '../features/index.ts';
import { FinishingJobs } from '../finishing/index.ts';
import { InkNativeMain } from '../handwriting/index.ts';
import { LoginItemManager } from '../login-item/index.ts';
import { AppMenu, StorageNotice, SystemTray } from '../menus/index.ts';
import { ThirdPartyAppWindow } from '../micro-apps/index.ts';
import { PanelDeviceManager } from '../panel/index.ts';
import { answerStorageRequest } from '../storage/index.ts';
import { TelemetryManager } from '../telemetry/index.ts';
import { UpdateManager } from '../updates/index.ts';
import { VersionManager } from '../versions/index.ts';
import { AmpliroWindow, grantPermissions, ZenthraManager, ZenthraWindow } from '../web-apps/index.ts';
import { createGovernance, SuiteMembers, WindowManager } from '../windows/index.ts';
import { StartupUrlHandler } from './startup-url-handler.ts';

/** What the suite needs from its computer besides the desktop shell. */
export interface MachineServices {
  /** The USB devices among which panels are looked for. */
  usbBus: UsbBus;
  /** Undefined when the suite runs from the source folder, which can't be updated. */
  updater?: Updater;
}

export type Components = ReturnType<typeof createComponents>;

/** Creates the components that live as long as the process, and passes each what it needs. */
export function createComponents({ usbBus, updater }: MachineServices) {
  const finishingJobs = new FinishingJobs();
  const featureFlagManager = new FeatureFlagManager();
  const identityManager = IdentityManager.getInstance();
  const versionManager = new VersionManager();
  const signOutManager = new SignOutManager(identityManager);
  finishingJobs.add({
    name: 'telling the cloud of the sign-out',
    // A sign-out doesn't wait for this.
    finish: (reason) => (reason === 'quit' || reason === 'update' ? signOutManager.everybodyKnows() : undefined),
  });
  const telemetryManager = new TelemetryManager(versionManager, identityManager);
  finishingJobs.add({
    name: 'sending usage events',
    finish: (reason) => {
      // Not awaited, because the collector may be slow.
      if (reason === 'quit' || reason === 'update') telemetryManager.release();
    },
  });
  const panelDeviceManager = new PanelDeviceManager(usbBus);
  finishingJobs.add({
    name: 'letting the panels go',
    finish: (reason) => {
      if (reason === 'quit' || reason === 'update') panelDeviceManager.release();
    },
  });
  const governance = createGovernance();
  const members = new SuiteMembers();
  const zenthraManager = new ZenthraManager(identityManager);
  const webApps = { governance, members, identityManager, zenthraManager };
  const zenthraWindow = new ZenthraWindow({ ...webApps, finishingJobs });
  const ampliroWindow = new AmpliroWindow(webApps);
  const windowManager = new WindowManager({
    governance,
    members,
    annotate: new AnnotateLayer({ governance, members }),
    whiteboard: zenthraWindow,
    identityManager,
    signOutManager,
    versionManager,
    finishingJobs,
    toggleDebugFeatureFlag: (input) => featureFlagManager.toggleDebugFeatureFlag(input),
  });
  const thirdPartyAppManager = new ThirdPartyAppManager();
  grantPermissions();
  const thirdPartyAppWindow = new ThirdPartyAppWindow({ windowManager, identityManager, finishingJobs });
  answer(IpcChannel.SECURE_STORAGE_ACTION, (sender, module, ...request) =>
    module === SecureStorageConstant.MODULE_ENGAGEMENT
      ? thirdPartyAppWindow.answerStorage(sender, ...request)
      : answerStorageRequest(module, ...request),
  );
  return {
    dataRefreshManager: new DataRefreshManager(),
    finishingJobs,
    featureFlagManager,
    identityManager,
    versionManager,
    signOutManager,
    telemetryManager,
    panelDeviceManager,
    inkNativeMain: new InkNativeMain(),
    updateManager: new UpdateManager(versionManager, updater),
    windowManager,
    thirdPartyAppManager,
    zenthraManager,
    zenthraWindow,
    ampliroWindow,
    appMenu: new AppMenu(windowManager),
    systemTray: new SystemTray(windowManager),
    storageNotice: new StorageNotice(windowManager),
    loginItemManager: new LoginItemManager(),
    startupUrlHandler: new StartupUrlHandler(URL_SCHEME, true),
  };
}
