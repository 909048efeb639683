import { useEffect, useState } from 'react';
import { TavloLoading, TavloModal } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoardState } from '../board/index.ts';

/** The dialog isn't shown if the window closes sooner. */
const pause = 400;

/** Shown while a closing window waits for the board to be saved. */
export function ClosingDialog() {
  const isClosing = useBoardState((state) => state.isClosing);
  const isAsking = useBoardState((state) => state.questions.length > 0);
  return isClosing && !isAsking ? <Waiting /> : null;
}

function Waiting() {
  const { formatMessage } = useFormatter();
  const [isSeen, setSeen] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setSeen(true), pause);
    return () => clearTimeout(timer);
  }, []);
  return (
    <TavloModal
      open={isSeen}
      title={formatMessage({ id: 'closing.title' })}
      // An empty footer, because there is nothing to press.
      footerComponent={<span />}
    >
      <p>{formatMessage({ id: 'closing.advice' })}</p>
      <TavloLoading />
    </TavloModal>
  );
}
