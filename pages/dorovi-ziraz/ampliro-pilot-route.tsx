import { bridged } from '../bridged-window.ts';
import { useDeskhostMessageHooks } from '../messages/index.ts';
import { DoroviZiraz } from './dorovi-ziraz.tsx';

/** Connects the pilot's page to the main process. Outside the suite its actions do nothing. */
export default function AmpliroPilotRoute() {
  useDeskhostMessageHooks();
  const { deskhost } = bridged;
  return (
    <DoroviZiraz
      onMessageInterfaceReady={() => deskhost?.messageInterfaceReady()}
      localizationData={(texts) => deskhost?.localizationData(texts)}
      getProcessPlatform={() => deskhost?.getProcessPlatform()}
    />
  );
}
