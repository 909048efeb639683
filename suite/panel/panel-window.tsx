import { type PointerEvent, useEffect, useRef } from 'react';
import type { FloatingWindow } from './program/floating-windows.ts';
import { appOrigin } from './program/player.ts';
import type { Program } from './program/program.ts';

interface Props {
  program: Program;
  window: FloatingWindow;
}

/** A floating window with the app's page. Users move it by its handle, and resize it by its corner. */
export function PanelWindow({ program, window }: Props) {
  const { windows, app } = program;
  const { id, zoom, x, y, width, height, depth, isMinimized } = window;
  const frame = useRef<HTMLIFrameElement>(null);
  useEffect(() => program.connect(id, frame.current!), [program, id]);

  /** Follows the pointer during a drag, even over frames. */
  function drag(
    event: PointerEvent<HTMLElement>,
    move: (right: number, down: number) => Partial<FloatingWindow>,
  ): void {
    const handle = event.currentTarget;
    const { clientX, clientY } = event;
    handle.setPointerCapture(event.pointerId);
    windows.toFront(id);
    const stop = new AbortController();
    const follow = (now: globalThis.PointerEvent) =>
      windows.change(id, () => move(now.clientX - clientX, now.clientY - clientY));
    handle.addEventListener('pointermove', follow, stop);
    const end = () => {
      stop.abort();
      windows.tellPlace(id);
    };
    handle.addEventListener('lostpointercapture', end, stop);
  }

  return (
    <section
      className={`window window-${zoom}`}
      aria-label={`${app} ${id}`}
      hidden={isMinimized}
      style={{ left: x, top: y, width, height, zIndex: depth }}
    >
      <button
        type="button"
        className="window-handle"
        aria-label={`Move ${app} ${id}`}
        onPointerDown={(event) => drag(event, (right, down) => ({ x: x + right, y: y + down }))}
      />
      <iframe
        ref={frame}
        data-window={`${app} ${id}`}
        title={`${app} ${id}`}
        src={`${appOrigin(app)}/${id}`}
        allow="autoplay"
      />
      <button
        type="button"
        className="window-corner"
        aria-label={`Size ${app} ${id}`}
        onPointerDown={(event) =>
          drag(event, (right, down) => ({ width: Math.max(180, width + right), height: Math.max(48, height + down) }))
        }
      />
    </section>
  );
}
