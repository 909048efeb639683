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
  // The lists of all windows, with the one on the wheel that its opener has. What an editor holds stays with its window.
  inherit: ({ drafts, newList, ...opener }, copy) => ({
    ...opener,
    spinnerList: copy?.spinnerList ?? opener.spinnerList,
  }),
  write: (bridge, patch, counts) => bridge.updateSpinnerSecureStorage(patch, !counts),
};
