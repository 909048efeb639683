import arrow from '@mdi/svg/svg/arrow-top-left-thick.svg';
import dot from '@mdi/svg/svg/circle-medium.svg';
import bigDot from '@mdi/svg/svg/circle-slice-8.svg';
import mouse from '@mdi/svg/svg/cursor-default.svg';
import hand from '@mdi/svg/svg/hand-pointing-up.svg';
import sword from '@mdi/svg/svg/sword.svg';
import type { CSSProperties } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { LaserPointerType } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { Choices, Glyph, SizeChoices } from '../controls/index.ts';

const pointers = [
  [LaserPointerType.LaserSmall, 'pointer.laserSmall', dot, '#e3262f'],
  [LaserPointerType.LaserMedium, 'pointer.laserMedium', bigDot, '#e3262f'],
  [LaserPointerType.LaserArrow, 'pointer.laserArrow', arrow, '#e3262f'],
  [LaserPointerType.ArrowBlue, 'pointer.arrowBlue', arrow, '#1573d4'],
  [LaserPointerType.ArrowGreen, 'pointer.arrowGreen', arrow, '#2e9e3f'],
  [LaserPointerType.ArrowRed, 'pointer.arrowRed', arrow, '#cb2a2a'],
  [LaserPointerType.PointerWhite, 'pointer.white', mouse, '#ffffff'],
  [LaserPointerType.PointerBlack, 'pointer.black', mouse, '#242424'],
  [LaserPointerType.Hand, 'pointer.hand', hand, '#49494c'],
  [LaserPointerType.JediSwordBlue, 'pointer.swordBlue', sword, '#1573d4'],
  [LaserPointerType.JediSwordGreen, 'pointer.swordGreen', sword, '#2e9e3f'],
  [LaserPointerType.JediSwordRed, 'pointer.swordRed', sword, '#cb2a2a'],
] as const;

const scales = [0.75, 1, 1.5, 2.5];

export function PointerOptions() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ toolConfig }) => toolConfig);
  return (
    <>
      <Choices
        label={formatMessage({ id: 'tool.pointer' })}
        value={state.pointerType}
        choices={pointers.map(([value, id, icon, color]) => ({
          value,
          label: formatMessage({ id }),
          picture: (
            <span className="PointerPicture" style={{ color } as CSSProperties}>
              <Glyph source={icon} />
            </span>
          ),
        }))}
        onChoose={(type) => board.setTools((tools) => tools.setPointerType(type))}
      />
      <SizeChoices
        sizes={scales}
        value={state.pointerScaleFactor}
        onChoose={(scale) => board.setTools((tools) => tools.setPointerScaleFactor(scale))}
      />
    </>
  );
}
