/*
 * Shows one row of icon buttons for each hover colour: plain, with the icon in that colour, small,
 * selected and disabled.
 */
import { type IconHoverColor, TavloInteractiveIcon } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Icon button';

/**
 * A colour added here gets its own row. If it is a light one, the `dark` test below needs it too,
 * as for white and lavender.
 */
const HOVER_COLORS: IconHoverColor[] = ['purple', 'grey', 'white', 'lavender'];

export default function InteractiveIconStates() {
  return HOVER_COLORS.map((hoverColor) => (
    <Row key={hoverColor} caption={hoverColor} dark={hoverColor === 'white' || hoverColor === 'lavender'}>
      <TavloInteractiveIcon hoverColor={hoverColor} iconName="icon-close" />
      <TavloInteractiveIcon hoverColor={hoverColor} iconColor={hoverColor} iconName="icon-edit" />
      <TavloInteractiveIcon hoverColor={hoverColor} iconName="icon-settings" iconSize="small" />
      <TavloInteractiveIcon hoverColor={hoverColor} iconName="icon-play" selected />
      <TavloInteractiveIcon hoverColor={hoverColor} iconName="icon-delete" disabled />
    </Row>
  ));
}
