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
  /** Begins the sign-in in the system browser. */
  onSignin(): void;
  openExternalLink(link: string): void;
  localizationData(texts: Readonly<Record<string, string>>): void;
}

/** What the pages of the sign-in window can do. */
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

/** The sign-in window's page: it starts under the loading overlay, then shows the page of the sign-in's state. */
export function Signin(props: SigninProps) {
  const { loadingInitialized, loadingComplete } = useAppStore((store) => store.loader);
  const [state, dispatch] = useReducer(nextSigninState, 'before-sign-in');
  // The page that stands stays until the code of the next one is there.
  const shown = useDeferredValue(state);
  useSignInEnd(dispatch);
  useFeatureFlags(props);
  useFeatureFlagsLogger();
  const showWindow = useEffectEvent(() => props.onReadyToShow(WindowName.SIGNIN));
  useEffect(() => {
    if (loadingInitialized) showWindow();
  }, [loadingInitialized]);

  const signIn = () => {
    // The second press of a double click would open the browser once more.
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

/** Its effects run once its first page stands, whichever that is. */
function Content({ state, covered, children, ...props }: ContentProps) {
  useLocalization(props);
  useNativeMessages(props);
  useEffect(() => appActions.loader.setContentLoaded(true), []);
  const place = useFocusOnChange(state);
  return (
    // Nobody reaches by keyboard what the overlay hides.
    <main ref={place} inert={covered} tabIndex={-1} style={{ outline: 0 }}>
      {children}
    </main>
  );
}

/** Hears how a sign-in ended, or that the teacher was signed out. */
function useSignInEnd(onStatus: (status: SignInStatus) => void): void {
  useEffect(() => {
    return listenTo('useSignInStatusListener', (text) => onStatus(fromText(text).msg));
  }, [onStatus]);
}

/** The pressed button goes with its page, so the focus moves to the start of the new one. */
function useFocusOnChange(state: SigninState) {
  const place = useRef<HTMLElement>(null);
  const shown = useRef(state);
  useEffect(() => {
    if (shown.current !== state) place.current?.focus();
    shown.current = state;
  }, [state]);
  return place;
}
