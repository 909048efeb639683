/*
 * Checks the sign-in state machine completely: each event is applied to each state and compared
 * with a table. The table's type demands a row for every event, so a new one can't be forgotten.
 */
import { expect, test } from 'vitest';
import { nextSigninState, type SigninEvent, type SigninState } from './signin-state.ts';

/**
 * The order matters, as it gives the columns of the table. A row that is just `states` means that
 * the event changes nothing.
 */
const states = ['before-sign-in', 'wait-sign-in', 'sign-in-error', 'invalid-refresh_token'] as const;

/** The next state for each event, in each of the four states in their order. */
const table: Readonly<Record<SigninEvent, readonly SigninState[]>> = {
  'sign-in-pressed': ['wait-sign-in', 'wait-sign-in', 'sign-in-error', 'invalid-refresh_token'],
  'start-again-pressed': ['before-sign-in', 'before-sign-in', 'before-sign-in', 'before-sign-in'],
  'sign-out': ['before-sign-in', 'before-sign-in', 'before-sign-in', 'before-sign-in'],
  success: states,
  failed: states,
  'failed-to-get-token': ['before-sign-in', 'sign-in-error', 'sign-in-error', 'invalid-refresh_token'],
  'failed-to-get-xsrf-token': ['before-sign-in', 'sign-in-error', 'sign-in-error', 'invalid-refresh_token'],
  'failed-to-get-user-profile': ['before-sign-in', 'sign-in-error', 'sign-in-error', 'invalid-refresh_token'],
  'failed-to-get-tessaro-configs': ['before-sign-in', 'sign-in-error', 'sign-in-error', 'invalid-refresh_token'],
  'failed-invalid-refresh-token': states.map(() => 'invalid-refresh_token'),
};

// `Object.entries` widens the keys to plain strings, hence the cast back to `SigninEvent`.
test.each(Object.entries(table))('the event "%s" leads from each state to the right one', (event, next) => {
  expect(states.map((state) => nextSigninState(state, event as SigninEvent))).toEqual(next);
});
