import type { SentEvent } from '#bridge';
import { middleOf } from '#common';
import type { WidgetInstance } from '#hub';
import { FALLBACK_SIZE, isOverlay, type WidgetHubMain } from '#hub/desktop';
import { type ShellWindow, shell, type View, type WindowOptions } from '#platform/shell';
import type { WindowGovernance } from '../governance/index.ts';
import { arrowKeys, remapArrowKeyNavigation } from '../page-keys.ts';
import { suitePage } from '../suite-page.ts';
import { firstPlace } from './first-place.ts';
import { OverlayWindows } from './overlay-windows.ts';
import { WidgetFocusEvents } from './widget-focus-events.ts';
import { WidgetTitles } from './widget-titles.ts';
import type { WidgetWindowNotices } from './widget-window-notices.ts';

interface WidgetWindowConfiguratorParts {
  widgetHub: WidgetHubMain;
  menuWindow: ShellWindow;
  governance: WindowGovernance;
  notices: WidgetWindowNotices;
  /** Sends a window event to the menu's page. */
  sendEvent(...event: SentEvent): void;
}

/** Decides about the place, title, level and focus of widget windows. Ends with its menu window. */
export class WidgetWindowConfigurator {
  readonly #parts: WidgetWindowConfiguratorParts;
  /** The widget type of each window, in the order in which they were opened. */
  readonly #types = new Map<ShellWindow, string>();
  readonly #overlays = new OverlayWindows();
  readonly #titles: WidgetTitles;
  readonly #focusEvents: WidgetFocusEvents;

  constructor(parts: WidgetWindowConfiguratorParts) {
    this.#parts = parts;
    const { widgetHub, menuWindow, sendEvent } = parts;
    this.#titles = new WidgetTitles(menuWindow, sendEvent, () => this.#updateTitles());
    this.#focusEvents = new WidgetFocusEvents(parts);
    widgetHub.onCreateWidgetConfig((widget) => this.#createConfig(widget));
    widgetHub.onWidgetCreated((...created) => this.#onCreated(...created));
    widgetHub.onDisplayChanged((_, display) => this.#overlays.moveTo(display));
    widgetHub.onCalculateHubPosition((window, { workArea }) => {
      const { y, width, height } = window.bounds();
      return { window, x: middleOf(workArea, { width, height }).x, y, width, height };
    });
  }

  end(): void {
    this.#titles.stop();
    this.#overlays.stop();
  }

  #createConfig(widget: WidgetInstance): WindowOptions {
    const { type, name, size, defaultSize } = widget;
    const overlay = isOverlay(widget);
    const lastOfType = [...this.#types].findLast(([window, other]) => other === type && !window.destroyed)?.[0];
    return {
      title: this.#titles.get(type) ?? name,
      acceptFirstMouse: true,
      show: false,
      page: suitePage('widget'),
      ...(shell().platform === 'darwin' && { type: 'panel', focusable: true, skipTaskbar: false }),
      ...(overlay
        ? {
            frame: false,
            shadow: false,
            movable: false,
            resizable: false,
            minimizable: false,
            maximizable: false,
            fullScreenable: false,
          }
        : { bounds: firstPlace(size ?? defaultSize ?? FALLBACK_SIZE, lastOfType, this.#parts.menuWindow) }),
    };
  }

  #onCreated(widget: WidgetInstance, window: ShellWindow, widgetView: View): void {
    const { governance, notices } = this.#parts;
    this.#types.set(window, widget.type);
    window.once('closed', () => this.#types.delete(window));
    if (isOverlay(widget)) this.#overlays.add(window);
    else remapArrowKeys(widgetView);
    governance.register(window, 'overlay', { focusReturn: 'eligible' });
    notices.handleWidgetLayerChanged(window);
    notices.handleWidgetOpening(window);
    this.#focusEvents.follow(window, isOverlay(widget));
  }

  #updateTitles(): void {
    for (const [window, type] of this.#types) {
      const title = this.#titles.get(type);
      if (title && !window.destroyed) window.change({ title });
    }
  }
}

function remapArrowKeys(page: View): void {
  page.declareKeys(arrowKeys);
  page.on('key', (input) => remapArrowKeyNavigation(input, page));
}
