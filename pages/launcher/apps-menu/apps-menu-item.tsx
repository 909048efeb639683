/*
 * Renders one tool of the Apps popup, either as a focusable menu item or as an inert preview. Both
 * forms share the same content, so they look alike. A press doesn't launch the tool itself: it
 * closes the popup and leaves the tool in the store as `showApp`, where an effect in `MainMenu`
 * finds it and launches it.
 */
import { Tool } from '#common';
import { classes } from '#design';
import { appActions } from '../../store/index.ts';
import { WarningDot } from '../bar/tool-item.tsx';
import { ToolLabel } from '../tool-label.tsx';
import { getTool } from '../tools/index.ts';
import { usePress } from '../use-press.ts';
import { useToolName } from '../use-tool-name.ts';

interface AppsMenuItemProps {
  tool: Tool;
  isWarning: boolean;
  /** Only an image of the tool, as a preview in another tool's place. */
  isPreview?: boolean;
}

/** A tool in the Apps popup. Selecting it makes the launcher start the tool. */
export function AppsMenuItem({ tool, isWarning, isPreview = false }: AppsMenuItemProps) {
  const nameOf = useToolName();
  const { held, handlers } = usePress(() => {
    appActions.menu.setShowAppsMenu(false);
    appActions.menu.setShowApp(tool);
  });
  const content = (
    <>
      <AppsMenuIcon tool={tool} isWarning={isWarning} isPreview={isPreview} />
      <ToolLabel name={nameOf(tool)} />
    </>
  );
  // A preview has no id and no press handlers, because the real item of the same tool can be on
  // the page too and ids must stay unique.
  if (isPreview) {
    return (
      <div className="AppsMenuItem" role="presentation" tabIndex={-1}>
        {content}
      </div>
    );
  }
  return (
    <div
      {...handlers}
      id={`apps-menu-${tool}`}
      data-testid={`apps-menu-${tool}`}
      className={classes('AppsMenuItem', held && 'active')}
      role="menuitem"
      tabIndex={0}
      aria-describedby="menu-dnd-focus-hint"
    >
      {content}
    </div>
  );
}

function AppsMenuIcon({ tool, isWarning, isPreview }: Required<AppsMenuItemProps>) {
  const image = getTool(tool)?.icon;
  if (!image) return null;
  // An icon given as an address is drawn without a warning dot.
  if (typeof image === 'string') {
    return <img className="AppsMenuItemIcon" src={image} alt="" aria-hidden draggable={false} />;
  }
  const Icon = image;
  // Spreading `false` adds no props, so a preview's dot has no test id that could match the real
  // one.
  const testIds = !isPreview && {
    cutoutTestId: `apps-menu-warning-cutout-${tool}`,
    dotTestId: `apps-menu-warning-${tool}`,
  };
  return (
    <span className="image AppsMenuItemIconWrapper">
      <Icon width="100%" height="100%" />
      {isWarning && tool === Tool.AppCorvela && <WarningDot {...testIds} />}
    </span>
  );
}
