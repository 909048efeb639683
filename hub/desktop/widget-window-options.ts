import { buildProcessArgument, toBase64 } from '#common';
import type { WidgetInstance } from '#hub';
import { type Display, type ShellWindow, shell, type WindowOptions } from '#platform/shell';

/** The colour behind a widget's page until that is drawn. */
const BACKGROUND = '#282037';
const CLEAR = '#00000000';

/** Whether a widget covers its whole display. */
export function isOverlay({ fullscreen }: Pick<WidgetInstance, 'fullscreen'>): boolean {
  return fullscreen === 'preferred';
}

/** Returns the options for a widget's window: those that follow from its record, overridden by the application's. */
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

/** Returns the colour behind a widget's pages: that of the window, unless the widget is transparent. */
export function viewBackground({ transparent, backgroundColor = CLEAR }: WidgetInstance, window: ShellWindow): string {
  return transparent ? backgroundColor : window.traits().backgroundColor;
}

/** Returns the process arguments that tell a page which widget it is. */
export function recordArguments(widget: WidgetInstance): readonly string[] {
  const record = toBase64(new TextEncoder().encode(JSON.stringify(widget)));
  return [buildProcessArgument('config', record), buildProcessArgument('channel', widget.instanceId)];
}
