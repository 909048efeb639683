import close from '@mdi/svg/svg/close.svg';
import { useEffect, useState } from 'react';
import { TavloLoading } from '#design';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';
import { isolateBidi } from '../isolate-bidi.ts';
import { ConversionBar } from '../media/conversion-bar.tsx';
import type { FileProblem } from './incoming-files.ts';
import './files.css';

const sentences: Readonly<Record<FileProblem, WhiteboardMessageId>> = {
  unknown: 'files.unknown',
  damaged: 'files.damaged',
  tooLarge: 'files.tooLarge',
  unplayable: 'files.unplayable',
  locked: 'files.locked',
  newer: 'files.newer',
  olderLesson: 'files.olderLesson',
  cameraForbidden: 'media.cameraForbidden',
  cameraMissing: 'media.cameraMissing',
  clipboardForbidden: 'files.clipboardForbidden',
  copiedTooLarge: 'files.uncopied',
  empty: 'files.empty',
  engineFailed: 'board.stopped',
  incomplete: 'keeping.incomplete',
  muted: 'files.muted',
  other: 'files.other',
};

/** An import that takes no longer isn't shown. */
const pause = 400;

/** Lists the files that are being imported, and the reasons why others failed. */
export function IncomingStatus() {
  const { formatMessage } = useFormatter();
  const { board, state: names } = useBoard(({ incoming }) => incoming);
  const problems = useBoard(({ fileProblems }) => fileProblems).state;
  const saved = useBoard(({ savedFile }) => savedFile).state;
  const isChoosing = useBoard(({ documentPreview }) => documentPreview.hasPreview).state;
  const conversions = useBoard((state) => state.conversions).state;
  const coming = names.flatMap((each) => each.names).filter((name) => !conversions.some((each) => each.name === name));
  const isSlow = useSlowness(coming.length > 0 && !isChoosing);
  return (
    <div className="IncomingStatus">
      <div role="status">
        {isSlow && coming[0] !== undefined && (
          <p className="BoardBar">
            <TavloLoading size="small" />
            {formatMessage({ id: 'files.coming' }, { count: coming.length, name: isolateBidi(coming[0]) })}
          </p>
        )}
        {saved !== undefined && (
          <p className="BoardBar">{formatMessage({ id: 'files.saved' }, { name: isolateBidi(saved) })}</p>
        )}
      </div>
      {conversions.map((conversion) => (
        <ConversionBar key={conversion.id} conversion={conversion} />
      ))}
      <div role="alert">
        {problems.length > 0 && (
          <div className="BoardBar problems">
            <ul>
              {problems.map(({ name, reason }, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: two files may have one name, and none moves
                <li key={index}>{formatMessage({ id: sentences[reason] }, { name: isolateBidi(name) })}</li>
              ))}
            </ul>
            <BoardButton
              label={formatMessage({ id: 'action.close' })}
              icon={close}
              className="small"
              onPress={() => board.files.dismissProblems()}
            />
          </div>
        )}
      </div>
    </div>
  );
}

function useSlowness(isWorking: boolean): boolean {
  const [isSlow, setSlow] = useState(false);
  useEffect(() => {
    if (!isWorking) return;
    const timer = setTimeout(() => setSlow(true), pause);
    return () => {
      clearTimeout(timer);
      setSlow(false);
    };
  }, [isWorking]);
  return isSlow;
}
