import { spinnerMessages } from '#i18n/spinner';
import type { MicroApp } from '#webcommon';
import { buildDefaultConfig, type SpinnerConfig, validateData } from './model/index.ts';

/** The Spinner's part of what all micro-apps have. */
export const spinnerApp: MicroApp<SpinnerConfig> = {
  name: 'Spinner',
  mirrorKey: 'QTSSpinnerConfig',
  texts: spinnerMessages,
  buildDefaults: (formatter) => buildDefaultConfig(formatter),
  repair: (record, formatter) => validateData(record, formatter),
  // A new window begins with the lists of all windows and the selection of its opener. Drafts stay with their window.
  inherit: ({ drafts, newList, ...opener }, copy) => ({
    ...opener,
    spinnerList: copy?.spinnerList ?? opener.spinnerList,
  }),
  write: (bridge, patch, counts) => bridge.updateSpinnerSecureStorage(patch, !counts),
};
