/*
 * Turns the state of the table into one translated sentence: coins in motion, an empty table, or
 * the count with currency and total.
 */
import { useFormatter } from '#i18n/widgets/coin-counter';
import type { Currency } from '../coins/coin-types.ts';
import { formatCoinValue, type ValueFormat } from '../coins/coin-value-format.ts';

/**
 * The satisfies clause makes a new Currency without a message a type error.
 */
const currencyNames = {
  us: 'coinCounter.a11y.currency.us',
  euro: 'coinCounter.a11y.currency.euro',
  uk: 'coinCounter.a11y.currency.uk',
} as const satisfies Record<Currency, string>;

export interface SceneSummary {
  isAnimating: boolean;
  count: number;
  total: number;
  currency: Currency;
  valueFormat: ValueFormat;
}

/** Describes the coins on the table for screen readers. */
export function useSceneSummary({ isAnimating, count, total, currency, valueFormat }: SceneSummary): string {
  const { formatMessage } = useFormatter();
  // Must come first, because during the animation neither the count nor the total may be read out.
  if (isAnimating) return formatMessage({ id: 'coinCounter.a11y.sceneSummary.animating' });
  if (count === 0) return formatMessage({ id: 'coinCounter.a11y.sceneSummary.empty' });
  // The currency's name is translated separately and then inserted into the sentence.
  return formatMessage(
    { id: 'coinCounter.a11y.sceneSummary.total' },
    {
      count,
      currency: formatMessage({ id: currencyNames[currency] }),
      total: formatCoinValue(total, currency, valueFormat),
    },
  );
}
