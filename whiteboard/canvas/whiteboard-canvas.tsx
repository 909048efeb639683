import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import type { CursorType } from '../modules/cursor.ts';
import type { TuioLogLevel } from '../tuio/log.ts';
import { useTuioBridge } from '../tuio/use-tuio-bridge.ts';
import { useCircleCursor } from './circle-cursor.ts';
import type { ScreenSize } from './screen-size-watcher.ts';
import { useScreenSize } from './use-screen-size.ts';
import './whiteboard-canvas.css';

export interface WhiteboardCanvasProps {
  whiteboardCanvasId?: string;
  whiteboardUnderlayContainerId?: string;
  /** Whether the surface is shown and takes input. */
  visible?: boolean;
  /** Shows a mask over the surface. */
  loading?: boolean;
  loadingIndicator?: ReactNode;
  /** Shows a ring of this thickness (style pixels) as the cursor. */
  showDynamicCursor?: boolean;
  dynamicCursorThickness?: number;
  /** Draws with the touches of the panel's touch server. */
  useMacGesturesTUIO?: boolean;
  logLevelTUIO?: TuioLogLevel;
  suggestedCursor?: CursorType;
  onMouseEnter?: () => void;
  onMouseLeave?: () => void;
  onCanvasSizeChange?: (size: ScreenSize) => void;
}

/** The engine's canvas, as large as the window, above the container for page elements. */
export function WhiteboardCanvas({
  whiteboardCanvasId = 'whiteboard-canvas',
  whiteboardUnderlayContainerId = 'whiteboard-underlay-container',
  visible = true,
  loading = false,
  loadingIndicator,
  showDynamicCursor = false,
  dynamicCursorThickness = 10,
  useMacGesturesTUIO = false,
  logLevelTUIO = 'info',
  suggestedCursor,
  onMouseEnter,
  onMouseLeave,
  onCanvasSizeChange,
}: WhiteboardCanvasProps) {
  const { margin, canvasWidth, canvasHeight, scaledWidth, scaledHeight } = useScreenSize(onCanvasSizeChange);
  const circleCursor = useCircleCursor(dynamicCursorThickness);
  useTuioBridge(useMacGesturesTUIO && visible, whiteboardCanvasId, logLevelTUIO);

  const hosts = useRef({ onMouseEnter, onMouseLeave });
  hosts.current = { onMouseEnter, onMouseLeave };
  useEffect(() => {
    if (visible) hosts.current.onMouseEnter?.();
    else hosts.current.onMouseLeave?.();
  }, [visible]);

  const style: CSSProperties = {
    top: margin.top,
    left: margin.left,
    width: canvasWidth,
    height: canvasHeight,
    ...(visible ? shown : hidden),
    ...(showDynamicCursor && { cursor: circleCursor }),
  };
  const surface = {
    style,
    draggable: false,
    onContextMenu: preventDefault,
    onDragStart: preventDefault,
    onDrop: preventDefault,
  };
  return (
    <>
      <div
        {...surface}
        id={whiteboardUnderlayContainerId}
        className="whiteboard-surface"
        data-testid="whiteboard-underlay-container"
      />
      <canvas
        {...surface}
        id={whiteboardCanvasId}
        className={`whiteboard-surface${suggestedCursor ? ` cursor-${suggestedCursor}` : ''}`}
        data-testid="whiteboard-canvas"
        width={scaledWidth}
        height={scaledHeight}
        onMouseEnter={onMouseEnter}
        onMouseLeave={onMouseLeave}
      />
      {visible && loading && (
        <div className="canvas-loading-mask" data-testid="canvas-loading-mask">
          {loadingIndicator}
        </div>
      )}
    </>
  );
}

const shown: CSSProperties = { opacity: 1, display: 'block', pointerEvents: 'auto' };
const hidden: CSSProperties = { opacity: 0, display: 'none', pointerEvents: 'none' };

function preventDefault(event: { preventDefault(): void }): void {
  event.preventDefault();
}
