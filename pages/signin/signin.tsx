import {
  type ComponentType,
  lazy,
  type ReactNode,
  Suspense,
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useReducer,
  useRef,
} from 'react';
import { fromText } from '#bridge';
import { type SignInStatus, WindowName } from '#common';
import { listenTo } from '../bridged-window.ts';
import { Loader } from '../loader/index.ts';
import { useFeatureFlags, useFeatureFlagsLogger, useLocalization, useNativeMessages } from '../messages/index.ts';
import { appActions, useAppStore } from '../store/index.ts';
import { telemetry } from '../telemetry.ts';
import { nextSigninState, type SigninState } from './signin-state.ts';

export interface SigninProps {
  onReadyToShow(window: WindowName): void;
  onMessageInterfaceReady(): void;
  onFeatureFlagInterfaceReady(): void;
  /** Starts the sign-in in the system browser. */
  onSignin(): void;
  openExternalLink(link: string): void;
  localizationData(texts: Readonly<Record<string, string>>): void;
}

/** The actions for the pages of the sign-in window. */
export interface SigninPageProps {
  onSignin(): void;
  onStartAgain(): void;
  openExternalLink(link: string): void;
}

const pages: Readonly<Record<SigninState, ComponentType<SigninPageProps>>> = {
  'before-sign-in': lazy(() => import('./signin-content.tsx')),
  'wait-sign-in': lazy(() => import('./signin-waiting.tsx')),
  'sign-in-error': lazy(() => import('./signin-error.tsx')),
  'invalid-refresh_token': lazy(() => import('./signin-expired.tsx')),
};

/**
 * The sign-in window's content. It starts below the loading overlay, and then shows the page for the current state of
 * the sign-in.
 */
export function Signin(props: SigninProps) {
  const { loadingInitialized, loadingComplete } = useAppStore((store) => store.loader);
  const [state, dispatch] = useReducer(nextSigninState, 'before-sign-in');
  // Keeps the current page until the code of the next one is loaded.
  const shown = useDeferredValue(state);
  useSignInEnd(dispatch);
  useFeatureFlags(props);
  useFeatureFlagsLogger();
  const showWindow = useEffectEvent(() => props.onReadyToShow(WindowName.SIGNIN));
  useEffect(() => {
    if (loadingInitialized) showWindow();
  }, [loadingInitialized]);

  const signIn = () => {
    // Ignore the second press of a double click, which would open the browser again.
    if (state !== 'before-sign-in') return;
    telemetry.track('Sign in Launched');
    props.onSignin();
    dispatch('sign-in-pressed');
  };
  const Page = pages[shown];
  return (
    <>
      {loadingInitialized && (
        <Suspense>
          <Content state={shown} covered={!loadingComplete} {...props}>
            <Page
              onSignin={signIn}
              onStartAgain={() => dispatch('start-again-pressed')}
              openExternalLink={props.openExternalLink}
            />
          </Content>
        </Suspense>
      )}
      {!loadingComplete && <Loader showLogo initialWait />}
    </>
  );
}

interface ContentProps extends SigninProps {
  state: SigninState;
  covered: boolean;
  children: ReactNode;
}

/** The current page. Its effects run once the first page is rendered, whichever that is. */
function Content({ state, covered, children, ...props }: ContentProps) {
  useLocalization(props);
  useNativeMessages(props);
  useEffect(() => appActions.loader.setContentLoaded(true), []);
  const place = useFocusOnChange(state);
  return (
    // Keeps the keyboard focus out of content that the overlay covers.
    <main ref={place} inert={covered} tabIndex={-1} style={{ outline: 0 }}>
      {children}
    </main>
  );
}

/** Calls back when a sign-in has ended, or the teacher was signed out. */
function useSignInEnd(onStatus: (status: SignInStatus) => void): void {
  useEffect(() => {
    return listenTo('useSignInStatusListener', (text) => onStatus(fromText(text).msg));
  }, [onStatus]);
}

/** Moves the focus to the start of a new page, because the pressed button is gone with the old one. */
function useFocusOnChange(state: SigninState) {
  const place = useRef<HTMLElement>(null);
  const shown = useRef(state);
  useEffect(() => {
    if (shown.current !== state) place.current?.focus();
    shown.current = state;
  }, [state]);
  return place;
}
