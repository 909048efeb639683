/*
 * Derives the formatter type for the model's functions from the Spinner messages.
 */
import type { FormatterOf } from '#i18n';
import type { spinnerMessages } from '#i18n/spinner';

export type SpinnerFormatter = FormatterOf<typeof spinnerMessages>;
