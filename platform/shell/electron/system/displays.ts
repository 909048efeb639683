import { type Display as SystemDisplay, screen } from 'electron';
import { Emitter, type Point, type Rect } from '#common';
import type { Display, DisplayMetric, Displays, DisplaysEvents } from '#platform/shell';

const metrics: readonly string[] = ['bounds', 'workArea', 'scaleFactor'] satisfies readonly DisplayMetric[];

export class SystemDisplays extends Emitter<DisplaysEvents> implements Displays {
  /** To be called once the application is ready. */
  listen(): void {
    screen.on('display-added', (_event, display) => this.emit('added', fromSystem(display)));
    screen.on('display-removed', (_event, display) => this.emit('removed', fromSystem(display)));
    screen.on('display-metrics-changed', (_event, display, changed) => {
      const known = changed.filter((name) => metrics.includes(name)) as DisplayMetric[];
      if (known.length > 0) this.emit('metrics-changed', fromSystem(display), known);
    });
  }

  all(): readonly Display[] {
    return screen.getAllDisplays().map(fromSystem);
  }

  primary(): Display {
    return fromSystem(screen.getPrimaryDisplay());
  }

  matching({ x, y, width, height }: Rect): Display {
    const whole = { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) };
    return fromSystem(screen.getDisplayMatching(whole));
  }

  nearest({ x, y }: Point): Display {
    return fromSystem(screen.getDisplayNearestPoint({ x: Math.round(x), y: Math.round(y) }));
  }

  cursor(): Point {
    return screen.getCursorScreenPoint();
  }
}

function fromSystem({ id, label, bounds, workArea, scaleFactor }: SystemDisplay): Display {
  return { id, label, bounds, workArea, scaleFactor };
}
