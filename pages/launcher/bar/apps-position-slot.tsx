import { classes } from '#design';
import type { AppsContainerPosition } from '../layout/menu-layout-document.ts';

interface AppsPositionSlotProps {
  currentPosition: AppsContainerPosition;
  /** Where a click moves the tools. */
  targetPosition: AppsContainerPosition;
  /** Where the tools must stand for this area to give way to its neighbour. */
  collapsePosition?: AppsContainerPosition;
  transitionsEnabled: boolean;
  onPositionChange: (position: AppsContainerPosition) => void;
  onCloseSubMenus: () => void;
}

/** A part of the bar's free room. A click moves the tools there, within the teacher's reach. */
export function AppsPositionSlot(props: AppsPositionSlotProps) {
  const { currentPosition, targetPosition, collapsePosition, transitionsEnabled, onPositionChange } = props;
  const isCollapsed = currentPosition === targetPosition || currentPosition === collapsePosition;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: moving the group is a comfort for the hand that points
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div
      className={classes('ClickArea', isCollapsed && 'collapsed', !transitionsEnabled && 'still')}
      data-testid={`click-area-${targetPosition}`}
      onClick={() => {
        props.onCloseSubMenus();
        onPositionChange(targetPosition);
      }}
    />
  );
}
