import done from '@mdi/svg/svg/cloud-check-outline.svg';
import behind from '@mdi/svg/svg/cloud-clock-outline.svg';
import away from '@mdi/svg/svg/cloud-off-outline.svg';
import uploading from '@mdi/svg/svg/cloud-upload-outline.svg';
import { TavloTooltip } from '#design';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { type BoardState, useBoardState } from '../board/index.ts';
import { Glyph } from '../controls/index.ts';

const marks: Readonly<
  Record<Exclude<BoardState['cloud'], 'none'>, readonly [icon: string, text: WhiteboardMessageId]>
> = {
  behind: [behind, 'cloud.behind'],
  uploading: [uploading, 'cloud.uploading'],
  done: [done, 'cloud.done'],
  away: [away, 'cloud.away'],
};

/** Shows whether the board's newest state is in the cloud. */
export function CloudMark() {
  const { formatMessage } = useFormatter();
  const cloud = useBoardState((state) => state.cloud);
  if (cloud === 'none') return null;
  const [icon, id] = marks[cloud];
  return (
    <TavloTooltip title={formatMessage({ id })} placement="bottom">
      <span role="img" className="CloudMark" aria-label={formatMessage({ id })}>
        <Glyph source={icon} />
      </span>
    </TavloTooltip>
  );
}
