import { classes } from '#design';
import type { AppsContainerPosition } from '../layout/menu-layout-document.ts';

interface AppsPositionSlotProps {
  currentPosition: AppsContainerPosition;
  /** The position to which a click moves the tools. */
  targetPosition: AppsContainerPosition;
  /** The area also disappears when the tools are in this position, because its neighbour replaces it. */
  collapsePosition?: AppsContainerPosition;
  transitionsEnabled: boolean;
  onPositionChange: (position: AppsContainerPosition) => void;
  onCloseSubMenus: () => void;
}

/** An empty part of the bar. A click moves the tools there, so that the teacher can reach them. */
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
