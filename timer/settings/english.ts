import { createFormatter } from '#i18n';
import { timerMessages } from '#i18n/timer';
import type { TimerFormatter } from './setting-values.ts';

/** Always English: for stored records and the usage statistics. */
export const english: TimerFormatter = createFormatter('en', timerMessages.english);
