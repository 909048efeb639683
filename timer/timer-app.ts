import { timerMessages } from '#i18n/timer';
import type { MicroApp } from '#webcommon';
import { getDefaultTimerSettings, getTimerInstanceType, type TimerSettings, validateData } from './settings/index.ts';

/** The Timer's part of what all micro-apps have. */
export const timerApp: MicroApp<TimerSettings> = {
  name: 'Timer',
  mirrorKey: 'QTSTimerConfig',
  texts: timerMessages,
  buildDefaults: (formatter) => getDefaultTimerSettings(formatter),
  repair: (record, formatter) => validateData(record, formatter),
  describe: (settings) => ({ 'Mode Selected': getTimerInstanceType(settings) }),
  write: (bridge, patch) => {
    bridge
      .secureStorageAction('ENGAGEMENT', 'UPDATE', patch)
      .catch((error) => console.error("The Timer's settings can't be kept", error));
  },
};
