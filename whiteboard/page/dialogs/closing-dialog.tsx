import { useEffect, useState } from 'react';
import { TavloLoading, TavloModal } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoardState } from '../board/index.ts';

/** A window that closes sooner needn't say why it is still there (milliseconds). */
const pause = 400;

/** The window is to close, and waits for the board. */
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
      // There is nothing to press.
      footerComponent={<span />}
    >
      <p>{formatMessage({ id: 'closing.advice' })}</p>
      <TavloLoading />
    </TavloModal>
  );
}
