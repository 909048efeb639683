import type { ValueOf } from './values.ts';

/** How a sign-in ended. Pages treat "success" as signed in and everything else as signed out. */
export const SignInStatus = {
  SUCCESS: 'success',
  SIGN_OUT: 'sign-out',
  FAILED: 'failed',
  FAILED_TO_GET_TESSARO_CONFIGS: 'failed-to-get-tessaro-configs',
  FAILED_TO_GET_TOKEN: 'failed-to-get-token',
  FAILED_TO_GET_XSRF_TOKEN: 'failed-to-get-xsrf-token',
  FAILED_TO_GET_USER_PROFILE: 'failed-to-get-user-profile',
  FAILED_INVALID_REFRESH_TOKEN: 'failed-invalid-refresh-token',
} as const;
export type SignInStatus = ValueOf<typeof SignInStatus>;
