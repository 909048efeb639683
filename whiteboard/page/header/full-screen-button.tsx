import enter from '@mdi/svg/svg/fullscreen.svg';
import leave from '@mdi/svg/svg/fullscreen-exit.svg';
import { useEffect, useState } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { board } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';

/** Only for the suite. In a browser the teacher can press F11. */
export function FullScreenButton() {
  const { formatMessage } = useFormatter();
  const [isOn, setOn] = useState(false);
  const { fullScreen } = board.host;
  useEffect(() => {
    if (!fullScreen) return;
    fullScreen.isOn().then(setOn, (error) => console.error('The full screen can’t be asked for:', error));
    return fullScreen.onChange(setOn);
  }, [fullScreen]);
  if (!fullScreen) return null;
  return (
    <BoardButton
      label={formatMessage({ id: 'header.fullScreen' })}
      icon={isOn ? leave : enter}
      chosen={isOn}
      tooltipPlacement="bottom"
      onPress={() => fullScreen.toggle()}
    />
  );
}
