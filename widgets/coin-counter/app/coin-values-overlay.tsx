import { classes } from '#design';
import { useFormatter } from '#i18n/widgets/coin-counter';
import type { Currency } from '../coins/coin-types.ts';
import { formatCoinValue, type ValueFormat } from '../coins/coin-value-format.ts';

export interface CoinValuesOverlayProps {
  /** Value of each coin in the currency's main unit. */
  values: readonly number[];
  total: number;
  currency: Currency;
  valueFormat: ValueFormat;
  visible: boolean;
}

/** With more coins, the boxes are smaller. */
const ROOM_FOR_LARGE_BOXES = 8;

/** Shows the total and the value of each coin, largest first, because that is how children sort them. */
export function CoinValuesOverlay({ values, total, currency, valueFormat, visible }: CoinValuesOverlayProps) {
  const { formatMessage } = useFormatter();
  const write = (amount: number) => formatCoinValue(amount, currency, valueFormat);
  const announcement = formatMessage(
    { id: 'coinCounter.a11y.newTotalAnnouncement' },
    { total: write(total), count: values.length },
  );
  const compact = values.length > ROOM_FOR_LARGE_BOXES;
  return (
    <>
      <div className="visually-hidden" role="status">
        {visible && announcement}
      </div>
      <div className={classes('scene-sum coin-values-container large', visible && 'visible')} aria-hidden="true">
        <div className="scene-sum__total coin-values-total">{write(total)}</div>
        <div className="scene-sum__boxes coin-values-box-holder">
          {[...values]
            .sort((a, b) => b - a)
            .map((value, index) => (
              <div
                // biome-ignore lint/suspicious/noArrayIndexKey: equal values can't be told apart
                key={index}
                className={classes('scene-sum__box coin-values-box', compact && 'coin-values-box-compact')}
              >
                {write(value)}
              </div>
            ))}
        </div>
      </div>
    </>
  );
}
