import type { AlwaysOnTopOptions, WidgetInstance } from '#hub';
import type { Level, LevelName, Platform, WindowTraits } from '#platform/shell';

/** The system's levels for widgets that stay on top, by the level in their record. */
const levels: Readonly<Record<'mac' | 'others', { name: LevelName; menu: number; high: number; plain: number }>> = {
  mac: { name: 'floating', menu: 90, high: 85, plain: 80 },
  others: { name: 'screen-saver', menu: 500, high: 300, plain: 300 },
};

const names: readonly string[] = ['normal', 'floating', 'screen-saver'] satisfies LevelName[];

/** Returns the window traits to change when a widget is kept on top, or no longer is. */
export function alwaysOnTopTraits(
  { alwaysOnTopLevel, visibleOnAllWorkspaces = false }: WidgetInstance,
  { alwaysOnTop, level, relativeLevel }: AlwaysOnTopOptions,
  platform: Platform,
): Partial<WindowTraits> {
  const { name, menu, high, plain } = levels[platform === 'darwin' ? 'mac' : 'others'];
  const relative = relativeLevel || (alwaysOnTopLevel === 'menu' ? menu : alwaysOnTopLevel === 'high' ? high : plain);
  const onTop: Level = { name: isLevelName(level) ? level : name, relative };
  const everywhere = alwaysOnTop || visibleOnAllWorkspaces;
  return {
    level: alwaysOnTop ? onTop : { name: 'normal', relative: 0 },
    ...(platform === 'darwin' && { visibleOnAllWorkspaces: everywhere, visibleOnFullScreen: everywhere }),
  };
}

function isLevelName(name: string | undefined): name is LevelName {
  return name !== undefined && names.includes(name);
}
