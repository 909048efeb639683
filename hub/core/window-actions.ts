import type { WidgetHub } from './widget-hub.ts';
import type { OpenerOptions } from './widgets-module.ts';
import type { WindowHubPlugin } from './window-hub-plugin.ts';

/**
 * The actions that a widget can request for its own or another window. The hub confirms them with messages of the same
 * names.
 */
export const WindowActionType = {
  Move: 'window.move',
  Resize: 'window.resize',
  Minimize: 'window.minimize',
  Maximize: 'window.maximize',
  Restore: 'window.restore',
  EnterFullscreen: 'window.enter-fullscreen',
  LeaveFullscreen: 'window.leave-fullscreen',
  Focus: 'window.focus',
  Blur: 'window.blur',
  Hide: 'window.hide',
  Show: 'window.show',
  SetAlwaysOnTop: 'window.set-always-on-top',
  SetOpacity: 'window.set-opacity',
  SetTitle: 'window.set-title',
  SetIcon: 'window.set-icon',
  Dock: 'window.dock',
  Undock: 'window.undock',
  ShowSplash: 'window.show-splash',
  HideSplash: 'window.hide-splash',
  Close: 'window.close',
  CloseAll: 'window.close-all',
  OpenNew: 'window.open-new',
  OpenExternalUrl: 'window.open-external-url',
  Error: 'window.error',
} as const;
export type WindowActionType = (typeof WindowActionType)[keyof typeof WindowActionType];

// biome-ignore lint/suspicious/noExplicitAny: what a widget's page sends along with an action
type Arguments = any;

interface ActionCall {
  plugin: WindowHubPlugin;
  hub: WidgetHub;
  /** The widget that requests the action. */
  sender: string;
  /** The widget whose window is meant; by default the sender. */
  target: string;
  args: Arguments;
  /** The action has no arguments: then the page may only be reporting what has happened to it. */
  isReport: boolean;
}

/** What each action does. None of them waits for windows to move, open or close. */
export const windowActions: Readonly<Record<WindowActionType, (call: ActionCall) => void>> = {
  'window.move': ({ plugin, sender, args }) => plugin.moveWidget(sender, args),
  'window.resize': ({ plugin, sender, args }) => plugin.resizeWidget(sender, args),
  'window.minimize': ({ plugin, sender }) => plugin.minimizeWidget(sender),
  'window.maximize': ({ plugin, sender }) => plugin.maximizeWidget(sender),
  'window.restore': ({ plugin, sender }) => plugin.restoreWidget(sender),
  'window.enter-fullscreen': ({ plugin, sender, args }) => plugin.setWidgetFullscreen(sender, args.fullscreen ?? true),
  'window.leave-fullscreen': ({ plugin, sender, args }) => plugin.setWidgetFullscreen(sender, args.fullscreen ?? false),
  'window.focus': ({ plugin, target, isReport }) => (isReport ? plugin.noteFocus(target) : plugin.focusWidget(target)),
  'window.blur': ({ plugin, sender }) => plugin.echo(WindowActionType.Blur, sender),
  'window.hide': ({ plugin, target }) => plugin.hideWidget(target),
  'window.show': ({ plugin, target }) => plugin.showWidget(target),
  'window.set-always-on-top': ({ plugin, target, args }) => plugin.setWidgetAlwaysOnTop(target, args),
  'window.set-opacity': ({ plugin, sender, args }) => plugin.setWidgetOpacity(sender, args.opacity),
  'window.set-title': ({ plugin, sender, args }) => plugin.setWidgetTitle(sender, args.title),
  'window.set-icon': ({ plugin, sender, args }) => plugin.setWidgetIcon(sender, args.icon),
  'window.dock': ({ plugin, sender, args }) => plugin.dockWidget(sender, args),
  'window.undock': ({ plugin, sender }) => plugin.undockWidget(sender),
  'window.show-splash': ({ plugin, target }) => plugin.showSplash(target, true),
  'window.hide-splash': ({ plugin, target }) => plugin.showSplash(target, false),
  'window.close': ({ hub, target }) => logFailure(hub.widgets.remove(target)),
  'window.close-all': ({ hub, args }) => hub.widgets.removeAll(args.excludeTypes),
  'window.open-new': openNew,
  'window.open-external-url': ({ plugin, args }) => plugin.openExternalUrl(args.url),
  'window.error': ({ plugin, target, args }) => plugin.setWidgetError(target, args.error),
};

/** Brings the requested widget to the front, or opens it. */
function openNew({ plugin, hub, sender, args }: ActionCall): void {
  const widget = hub.widgets.getInstance(sender);
  if (!widget) return;
  const { type = widget.type, tags = widget.tags, ...options } = args as OpenerOptions & { type?: string };
  if (options.instanceId !== undefined) {
    const names = [`${options.instanceId}`, `${widget.type}-${options.instanceId}`];
    const present = hub.widgets.getOfType(widget.type, sender).find(({ instanceId }) => names.includes(instanceId));
    if (present) {
      plugin.focusWidget(present.instanceId);
      return;
    }
  }
  logFailure(hub.widgets.addOfType(type, { ...options, tags }));
}

function logFailure(work: Promise<unknown>): void {
  work.catch((error) => console.error('Error carrying out a window action:', error));
}
