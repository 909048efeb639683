import { spinnerMessages } from '#i18n/spinner';
import type { MicroApp } from '#webcommon';
import { buildDefaultConfig, type SpinnerConfig, validateData } from './model/index.ts';

/** What tells the Spinner from the other micro-apps. */
export const spinnerApp: MicroApp<SpinnerConfig> = {
  name: 'Spinner',
  mirrorKey: 'QTSSpinnerConfig',
  texts: spinnerMessages,
  buildDefaults: (formatter) => buildDefaultConfig(formatter),
  repair: (record, formatter) => validateData(record, formatter),
  // A list that is being made is made in one window.
  inherit: ({ newList, ...settings }) => settings,
  write: (bridge, patch, counts) => bridge.updateSpinnerSecureStorage(patch, !counts),
};
