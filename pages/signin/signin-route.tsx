/*
 * Hands `Signin` its outgoing calls as props, each forwarded to `deskhost` if that exists.
 */
import { WindowName } from '#common';
import { bridged } from '../bridged-window.ts';
import { useDeskhostMessageHooks } from '../messages/index.ts';
import { Signin } from './signin.tsx';

/** Connects the sign-in page to the main process. Outside the suite its actions do nothing. */
export default function SigninRoute() {
  useDeskhostMessageHooks();
  const { deskhost } = bridged;
  // The pages pass only a link to `openExternalLink`, and the window's name is added here.
  // `onReadyToShow` gets its name from `Signin` itself.
  return (
    <Signin
      onReadyToShow={(window) => deskhost?.onReadyToShow(window)}
      onMessageInterfaceReady={() => deskhost?.messageInterfaceReady()}
      onFeatureFlagInterfaceReady={() => deskhost?.featureFlagInterfaceReady()}
      onSignin={() => deskhost?.signin()}
      openExternalLink={(link) => deskhost?.openExternalLink(WindowName.SIGNIN, link)}
      localizationData={(texts) => deskhost?.localizationData(texts)}
    />
  );
}
