import { readArgument } from './arguments.ts';
import { suiteIcon } from './suite-icon.ts';

const height = 'env(titlebar-area-height, var(--fallback-title-bar-height))';

/** Adds a title bar to a page if its process arguments ask for one, because its window has no frame. */
export function drawTitleBarWhenAsked(args: readonly string[]): void {
  if (!args.includes('--custom-window-titlebar')) return;
  console.log('Custom window title bar enabled');
  addEventListener('DOMContentLoaded', () => document.body.prepend(titleBar(args), spacer()));
}

function spacer(): HTMLElement {
  const element = document.createElement('div');
  Object.assign(element.style, { width: '100%', height });
  return element;
}

function titleBar(args: readonly string[]): HTMLElement {
  const bar = document.createElement('div');
  Object.assign(bar.style, {
    position: 'fixed',
    top: '0',
    left: '0',
    width: '100vw',
    height,
    zIndex: '1000',
    display: 'flex',
    flexDirection: 'row',
    alignItems: 'center',
    fontSize: '12px',
    background: readArgument(args, 'custom-window-titlebar-color') ?? '',
    color: readArgument(args, 'custom-window-titlebar-title-color') ?? '',
  });
  bar.style.setProperty('--app-region', 'drag');
  bar.style.setProperty('-webkit-app-region', 'drag');
  const icon = new Image(16, 16);
  icon.src = suiteIcon;
  icon.alt = '';
  icon.style.margin = '0 6px';
  bar.append(icon, readArgument(args, 'custom-window-titlebar-title') ?? document.title);
  return bar;
}
