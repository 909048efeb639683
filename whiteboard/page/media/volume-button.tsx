import loud from '@mdi/svg/svg/volume-high.svg';
import quiet from '@mdi/svg/svg/volume-medium.svg';
import silent from '@mdi/svg/svg/volume-off.svg';
import { useRef } from 'react';
import { TavloSlider } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { board } from '../board/index.ts';
import { BoardButton, PopupButton } from '../controls/index.ts';

export function VolumeButton({ id, volume }: { id: string; volume: number }) {
  const { formatMessage } = useFormatter();
  const { multimedia } = board.sdk;
  const isChanging = useRef(false);
  const label = formatMessage({ id: 'media.volume' });
  return (
    <PopupButton
      label={label}
      icon={volume === 0 ? silent : volume < 0.6 ? quiet : loud}
      align="end"
      popupClassName="VolumeMenu"
      popup={() => (
        <>
          <BoardButton
            label={formatMessage({ id: 'media.silent' })}
            icon={silent}
            onPress={() => multimedia.setVolumeMin(id)}
          />
          <TavloSlider
            getAriaLabel={() => label}
            min={0}
            max={100}
            step={5}
            value={Math.round(volume * 100)}
            onChange={(_, percent) => {
              if (!isChanging.current) multimedia.startChangingVolume(id);
              isChanging.current = true;
              multimedia.changeVolume(id, percent / 100);
            }}
            onChangeCommitted={() => {
              isChanging.current = false;
              multimedia.endChangingVolume(id);
            }}
          />
          <BoardButton
            label={formatMessage({ id: 'media.full' })}
            icon={loud}
            onPress={() => multimedia.setVolumeMax(id)}
          />
        </>
      )}
    />
  );
}
