import { timerMessages } from '#i18n/timer';
import type { TimerFormatter } from './timer-settings.ts';

type Id = keyof typeof timerMessages.english;

/** Names things in English whatever the language of the page, for stored records and the usage statistics. */
export const english = {
  formatMessage: ({ id }: { id: Id }) => timerMessages.english[id],
  formatAnyMessage: ({ id }: { id: string }) => timerMessages.english[id as Id],
} as TimerFormatter;
