import { bridged } from '../bridged-window.ts';
import { useDeskhostMessageHooks } from '../messages/index.ts';
import { AnnotatePage } from './annotate-page.tsx';

/** Connects Annotate to the main process. Outside the suite its actions do nothing. */
export default function AnnotateRoute() {
  useDeskhostMessageHooks();
  const { deskhost } = bridged;
  return (
    <AnnotatePage
      onMessageInterfaceReady={() => deskhost?.messageInterfaceReady()}
      onFeatureFlagInterfaceReady={() => deskhost?.featureFlagInterfaceReady()}
      getProcessPlatform={() => deskhost?.getProcessPlatform()}
    />
  );
}
