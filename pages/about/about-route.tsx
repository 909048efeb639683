import { bridged } from '../bridged-window.ts';
import { useDeskhostMessageHooks } from '../messages/index.ts';
import { AboutPage } from './about-page.tsx';

/** Connects the About page to the main process. Outside the suite its actions do nothing. */
export default function AboutRoute() {
  useDeskhostMessageHooks();
  const { deskhost } = bridged;
  return (
    <AboutPage
      onReadyToShow={(window) => deskhost?.onReadyToShow(window)}
      onMessageInterfaceReady={() => deskhost?.messageInterfaceReady()}
      localizationData={(texts) => deskhost?.localizationData(texts)}
    />
  );
}
