import cancel from '@mdi/svg/svg/close.svg';
import { useFormatter } from '#i18n/whiteboard';
import type { Conversion } from '#platform/engine';
import { BoardButton } from '../controls/index.ts';
import { isolateBidi } from '../isolate-bidi.ts';
import './media.css';

/** The progress of a file that is being converted before it can be put on the board. */
export function ConversionBar({ conversion: { name, progress, cancel: stop } }: { conversion: Conversion }) {
  const { formatMessage, formatNumber } = useFormatter();
  const label = formatMessage({ id: 'media.converting' }, { name: isolateBidi(name) });
  return (
    <div className="BoardBar ConversionBar">
      <p>{label}</p>
      <progress aria-label={label} value={progress} />
      <output>{formatNumber(progress, { style: 'percent' })}</output>
      <BoardButton label={formatMessage({ id: 'action.cancel' })} icon={cancel} className="small" onPress={stop} />
    </div>
  );
}
