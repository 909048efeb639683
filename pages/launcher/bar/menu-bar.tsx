/*
 * Draws the Apps button and the tools on the bar and registers drop targets for both. The tools
 * come from the drag-and-drop context, not from `storedTools`, so one dragged in from the popup
 * appears here before it is stored. A tool is launched directly through `onLaunch`, while the Apps
 * button only toggles the popup in the store.
 */
import { useDroppable } from '@dnd-kit/core';
import { rectSortingStrategy, SortableContext } from '@dnd-kit/sortable';
import type { Ref } from 'react';
import { Tool } from '#common';
import { classes } from '#design';
import { useFormatter } from '#i18n/suite';
import { appActions } from '../../store/index.ts';
import { useMenuDnd } from '../dnd/menu-dnd-context.ts';
import { MenuBarSortableItem } from '../dnd/sortable-menu-item.tsx';
import { DndZone, DropTarget } from '../dnd/zone-rules.ts';
import { idsOf, type ToolEntry } from '../layout/menu-containers.ts';
import { getTool } from '../tools/index.ts';
import { useToolName } from '../use-tool-name.ts';
import { AppsIcon } from './button-icons.tsx';
import { ToolContainer } from './tool-container.tsx';
import { ToolItem } from './tool-item.tsx';

interface MenuBarProps {
  /**
   * Receives the Apps button's element, to which `MainMenu` anchors the popup and returns the
   * focus. It is empty while the button isn't drawn.
   */
  appsRef: Ref<HTMLDivElement>;
  /** The stored tools of the bar. A dragged tool that isn't among them comes from the popup. */
  storedTools: readonly ToolEntry[];
  transitionsEnabled: boolean;
  tabIndex: number;
  isCorvelaInstalled: boolean;
  onLaunch: (tool: Tool, label: string) => void;
}

/** The Apps button and the tools on the bar. */
export function MenuBar(props: MenuBarProps) {
  const { appsRef, storedTools, transitionsEnabled, tabIndex, isCorvelaInstalled, onLaunch } = props;
  const { containers, activeId, keyboardLiftedId, overAppsIcon, sortableRenderVersionById } = useMenuDnd();
  const bar = useDroppable({ id: DropTarget.MENU_BAR, data: { type: 'container', zone: DndZone.MENU_BAR } });
  const appsButton = useDroppable({ id: DropTarget.APPS_ICON, data: { type: 'apps-icon' } });
  // Follows the containers of the drag, not the stored layout. If the popup has no tools, the
  // button isn't drawn.
  const hasApps = containers.appsMenu.length > 0;
  const { formatMessage } = useFormatter();
  const nameOf = useToolName();

  // Draws a tool in its own place and also as the preview of a lifted tool in another's place. For
  // a tool without an icon it returns undefined, and the sortable item stays empty.
  const renderMenuBarTool = (tool: Tool) => {
    const image = getTool(tool)?.icon;
    // The first of these tools has the warning regardless of any state, Corvela only while it
    // isn't installed. In the popup only Corvela can have one.
    const isWarning = tool === Tool.AppAmpliroPilot || (tool === Tool.AppCorvela && !isCorvelaInstalled);
    return (
      image && (
        <ToolItem
          testId={tool}
          image={image}
          imageVariant="icon"
          label={nameOf(tool)}
          isWarning={isWarning}
          ariaDescribedBy="menu-dnd-focus-hint"
          tabIndex={tabIndex}
          onSelect={() => onLaunch(tool, nameOf(tool))}
        />
      )
    );
  };

  // The Apps button counts as place 0 if it is drawn, so three tools get the indexes 1, 2 and 3,
  // otherwise 0, 1 and 2. `isProjectedGhost` is true only for the dragged tool, and only while the
  // stored bar doesn't contain it.
  return (
    <ToolContainer className="apps-container">
      <div ref={bar.setNodeRef} className="dnd-menu-bar-dropzone">
        {hasApps && (
          <div
            ref={appsButton.setNodeRef}
            className={classes('AppsButton', activeId !== undefined && overAppsIcon && 'dnd-expand-hint')}
          >
            <ToolItem
              ref={appsRef}
              testId={Tool.AppApps}
              image={AppsIcon}
              imageVariant="icon"
              label={formatMessage({ id: 'tool.apps' })}
              tabIndex={tabIndex}
              onSelect={appActions.menu.toggleShowAppsMenu}
            />
          </div>
        )}
        <SortableContext items={idsOf(containers.menuBar)} strategy={rectSortingStrategy}>
          {containers.menuBar.map(({ id }, index) => (
            <MenuBarSortableItem
              key={`${id} ${sortableRenderVersionById.get(id) ?? 0}`}
              id={id}
              zone={DndZone.MENU_BAR}
              index={index + (hasApps ? 1 : 0)}
              transitionsEnabled={transitionsEnabled}
              isProjectedGhost={activeId === id && !storedTools.some((tool) => tool.id === id)}
              swapPreviewContent={keyboardLiftedId && renderMenuBarTool(keyboardLiftedId as Tool)}
            >
              {renderMenuBarTool(id)}
            </MenuBarSortableItem>
          ))}
        </SortableContext>
      </div>
    </ToolContainer>
  );
}
