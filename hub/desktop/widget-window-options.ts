import { buildProcessArgument, toBase64 } from '#common';
import type { WidgetInstance } from '#hub';
import { type Display, type ShellWindow, shell, type WindowOptions } from '#platform/shell';

/** Behind a widget's page until that has drawn itself. */
const BACKGROUND = '#282037';
const CLEAR = '#00000000';

/** A widget that lies over its whole display. */
export function isOverlay({ fullscreen }: Pick<WidgetInstance, 'fullscreen'>): boolean {
  return fullscreen === 'preferred';
}

/** How a widget's window is made: what its record asks for, and over it what the application has decided. */
export function widgetWindowOptions(widget: WidgetInstance, given: WindowOptions, display: Display): WindowOptions {
  const transparent = widget.transparent === true;
  const chromeless = transparent || widget.windowChrome === 'none';
  const onTop = widget.alwaysOnTop ?? false;
  const { useContentSize = false, size = widget.defaultSize } = widget;
  const { x = 0, y = 0 } = widget.position ?? widget.defaultPosition ?? {};
  const bounds = isOverlay(widget) ? display.bounds : { x, y, ...size };
  return {
    title: widget.name,
    icon: widget.icon || undefined,
    minimumSize: widget.minSize,
    ...(useContentSize && !isOverlay(widget) && { contentSize: size }),
    level: { name: onTop ? 'floating' : 'normal', relative: 0 },
    resizable: !transparent && (widget.allowResize ?? true),
    backgroundColor: transparent ? CLEAR : (widget.backgroundColor ?? BACKGROUND),
    transparent,
    frame: !chromeless,
    shadow: !chromeless,
    menuBarHidden: true,
    movable: widget.allowMove ?? true,
    minimizable: widget.allowMinimize ?? true,
    maximizable: widget.allowMaximize ?? true,
    fullScreenable: widget.allowFullscreen ?? true,
    skipTaskbar: widget.skipTaskbar ?? false,
    show: widget.showWindowMode === 'immediately',
    ...(shell().platform === 'darwin' && (onTop || widget.visibleOnAllWorkspaces) && { type: 'panel' }),
    ...given,
    bounds: { ...bounds, ...given.bounds },
    page: {
      backgroundThrottling: widget.backgroundThrottling ?? false,
      ...given.page,
      args: [...(given.page?.args ?? []), ...recordArguments(widget)],
    },
  };
}

/** The colour behind a widget's pages: that of the window, unless one can look through it. */
export function viewBackground({ transparent, backgroundColor = CLEAR }: WidgetInstance, window: ShellWindow): string {
  return transparent ? backgroundColor : window.traits().backgroundColor;
}

/** How a page learns which widget it is. */
export function recordArguments(widget: WidgetInstance): readonly string[] {
  const record = toBase64(new TextEncoder().encode(JSON.stringify(widget)));
  return [buildProcessArgument('config', record), buildProcessArgument('channel', widget.instanceId)];
}
