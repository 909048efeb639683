/*
 * Draws what covers a micro-app's frame while the app loads or after it has failed. The mask
 * follows the loader's store, so each change of state switches between the loading icon, the
 * messages and nothing at all. The buttons call back into the loader, which changes the state or
 * asks the main process to act, and the mask then renders again.
 */
import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { useStore } from 'zustand';
import { HelpUrl } from '#common';
import { RtlProvider, TavloButton, TavloLink, TavloLoading, TavloTypography } from '#design';
import { getAppLocale, LocalizationProvider, useFormatter } from '#i18n/suite';
import { isLoading, type MicroAppLoader } from './micro-app-loader.ts';

/** Renders the mask in place of the static one from the HTML. */
export function showMask(mask: Element, loader: MicroAppLoader): void {
  // React clears the element's static content on the first render. Call this once per element,
  // because each call creates a new root.
  createRoot(mask).render(
    <LocalizationProvider>
      <RtlProvider>
        <Mask loader={loader} />
      </RtlProvider>
    </LocalizationProvider>,
  );
}

/** Covers an app that is loading or has failed. Shows everything that is wrong, one below the other. */
function Mask({ loader }: { loader: MicroAppLoader }) {
  // Subscribes to the store, so the mask renders again when the loader sets a flag.
  const state = useStore(loader.state);
  // Loading means that no flag is set. Once the app has loaded without a problem, this is false
  // and so are the three conditions below, so the mask is empty.
  if (isLoading(state)) return <LoaderLoading app={loader.app} />;
  return (
    <>
      {state.isAuthError && <LoaderError loader={loader} />}
      {state.isAuthTimeout && <LoaderTimeout loader={loader} />}
      {state.isOffline && <LoaderOffline loader={loader} />}
    </>
  );
}

function LoaderLoading({ app }: Pick<MicroAppLoader, 'app'>) {
  // The asset names start in lower case: "Timer" gives "timerIcon.svg".
  const type = app.toLowerCase();
  return (
    <>
      <img
        src={`./loader-assets/${type}Icon.svg`}
        width={56}
        height={56}
        alt=""
        className={`Loader-mask-appIcon Loader-mask-appIcon-${type}`}
      />
      <TavloLoading size={40} className="Loader-mask-loadingIcon" />
    </>
  );
}

/**
 * Trying again clears the offline flag as well, so if both messages are shown, either one's button
 * removes both.
 */
function LoaderError({ loader }: { loader: MicroAppLoader }) {
  const { formatMessage } = useFormatter();
  // Passed as a value of the message, so each translation decides where the link stands in its
  // sentence. With an element among the values, formatMessage returns a React node instead of a
  // string.
  const support = (
    <TavloLink
      key="support"
      mode="dark"
      className="Loader-mask-error-link"
      onClick={() => loader.openExternalLink(`${HelpUrl.SUPPORT}s/contact-us?language=${getAppLocale()}`)}
    >
      {formatMessage({ id: 'appLoaders.error.quilvaneSupport' })}
    </TavloLink>
  );
  return (
    <Message kind="error" loader={loader} button="appLoaders.error.button.tryAgain" onClick={() => loader.tryAgain()}>
      {formatMessage({ id: 'appLoaders.error.content' }, { quilvaneSupport: support })}
    </Message>
  );
}

/**
 * The button only starts the sign-in. The message stays until the main process reports success;
 * the loader then clears the flag and reloads the app.
 */
function LoaderTimeout({ loader }: { loader: MicroAppLoader }) {
  const { formatMessage } = useFormatter();
  return (
    <Message kind="timeout" loader={loader} button="appLoaders.timeout.button.signIn" onClick={() => loader.signIn()}>
      {formatMessage({ id: 'appLoaders.timeout.content' })}
    </Message>
  );
}

/**
 * The loader doesn't clear this flag when the connection returns, only when the user tries again.
 */
function LoaderOffline({ loader }: { loader: MicroAppLoader }) {
  const { formatMessage } = useFormatter();
  return (
    <Message kind="offline" loader={loader} button="appLoaders.error.button.tryAgain" onClick={() => loader.tryAgain()}>
      {formatMessage({ id: 'appLoaders.offline.content' })}
    </Message>
  );
}

interface MessageProps {
  kind: 'error' | 'timeout' | 'offline';
  loader: MicroAppLoader;
  /**
   * Literal ids instead of `string`, so that formatMessage can check them against the English
   * catalog.
   */
  button: 'appLoaders.error.button.tryAgain' | 'appLoaders.timeout.button.signIn';
  onClick(): void;
  children: ReactNode;
}

/**
 * Lays out one problem as an alert, which screen readers announce when it appears.
 */
function Message({ kind, loader, button, onClick, children }: MessageProps) {
  const { formatMessage } = useFormatter();
  // Selects both the icon and the title. An app other than the Spinner gets those of the timer.
  const type = loader.app === 'Spinner' ? 'spinner' : 'timer';
  // The kind varies only the class names, as in "Loader-mask-error-title".
  const element = `Loader-mask-${kind}`;
  return (
    <section className="Loader-mask-message" role="alert">
      <img
        src={`./loader-assets/${type}Error.svg`}
        width={64}
        height={64}
        alt=""
        className={`Loader-mask-errorIcon Loader-mask-errorIcon-${type}`}
      />
      <TavloTypography variant="headerD" componentType="h1" className={`${element}-title`}>
        {formatMessage({ id: `appLoaders.error.${type}.title` })}
      </TavloTypography>
      <TavloTypography variant="body" componentType="p" className={`${element}-content`}>
        {children}
      </TavloTypography>
      <TavloButton
        colorTheme="white"
        level="secondary"
        drawingStyle="outlined"
        className={`${element}-button`}
        onClick={onClick}
      >
        {formatMessage({ id: button })}
      </TavloButton>
    </section>
  );
}
