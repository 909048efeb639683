import { SignInStatus } from '#common';

export type SigninState = 'before-sign-in' | 'wait-sign-in' | 'sign-in-error' | 'invalid-refresh_token';

/** What the teacher has pressed, or how a sign-in in the browser has ended. */
export type SigninEvent = 'sign-in-pressed' | 'start-again-pressed' | SignInStatus;

/**
 * The next state for events that have the same effect in every state. All other events are in `from`, or change
 * nothing.
 */
const anywhere: Transitions = {
  'start-again-pressed': 'before-sign-in',
  [SignInStatus.SIGN_OUT]: 'before-sign-in',
  [SignInStatus.FAILED_INVALID_REFRESH_TOKEN]: 'invalid-refresh_token',
};

const from: Readonly<Partial<Record<SigninState, Transitions>>> = {
  'before-sign-in': { 'sign-in-pressed': 'wait-sign-in' },
  'wait-sign-in': {
    [SignInStatus.FAILED_TO_GET_TOKEN]: 'sign-in-error',
    [SignInStatus.FAILED_TO_GET_XSRF_TOKEN]: 'sign-in-error',
    [SignInStatus.FAILED_TO_GET_USER_PROFILE]: 'sign-in-error',
    [SignInStatus.FAILED_TO_GET_TESSARO_CONFIGS]: 'sign-in-error',
  },
};

export function nextSigninState(state: SigninState, event: SigninEvent): SigninState {
  return anywhere[event] ?? from[state]?.[event] ?? state;
}

type Transitions = Readonly<Partial<Record<SigninEvent, SigninState>>>;
