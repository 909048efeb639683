import { shell } from '#platform/shell';
import { detectOpenAtLogin, endOpenAtLoginPhase } from '../login-item/index.ts';
import type { Components } from './components.ts';

/** One step of the start once the shell is ready. The next step waits for it only where `waits` says so. */
interface ReadyStep {
  name: string;
  waits?: boolean;
  run(components: Components): unknown;
}

/** For so long after the start the windows of a start at login stay in the background. */
const OPEN_AT_LOGIN_PHASE = 4000;

const readySteps: readonly ReadyStep[] = [
  {
    name: 'the application user model id',
    run: () => shell().platform === 'win32' && shell().application.setUserModelId('vad.oririrazerezi.tessaro.default'),
  },
  { name: 'the phase of a start at login', run: detectOpenAtLogin },
  {
    name: 'the start address among the arguments',
    run: ({ startupUrlHandler }) => startupUrlHandler.updateCommandLineArgs(),
  },
  {
    name: 'the first window',
    waits: true,
    run: async ({ windowManager, startupUrlHandler }) =>
      windowManager.initialize(await startupUrlHandler.getStartupUrl()),
  },
  { name: 'the login item', run: ({ loginItemManager }) => loginItemManager.initialize() },
  { name: 'the watch for sign-outs elsewhere', run: ({ signOutManager }) => signOutManager.startWatchingFile() },
];

/** A failure stops the steps after it; what has started goes on running. */
export async function runReadySequence(components: Components): Promise<void> {
  try {
    for (const step of readySteps) {
      const result = step.run(components);
      if (step.waits) await result;
      else if (result instanceof Promise) {
        result.catch((error) => console.error(`Starting ${step.name} failed:`, error));
      }
    }
  } catch (error) {
    console.error('Error starting the app:', error);
  } finally {
    setTimeout(endOpenAtLoginPhase, OPEN_AT_LOGIN_PHASE);
  }
}
