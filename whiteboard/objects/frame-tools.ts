/*
 * Provides the two tools that act on the frame around a selection, one for its size and one for
 * its rotation. Both ask the engine's `hitTest` whether the pointer is on a handle, and neither
 * starts a gesture elsewhere. Drags and completed taps are forwarded to the engine's half of the
 * tool, while hovering only sets the cursor.
 */
import {
  GestureEventPhase,
  HoverGestureRecognizer,
  type InputProcessor,
  type PointerGestureEvent,
  TapGestureRecognizer,
} from '#gestures';
import type { Enumeration } from '#platform/engine';
import type { CursorType } from '../modules/cursor.ts';
import { RecognizingTool } from '../tools/recognizing-tool.ts';

/** What the cursor over a handle looks like, for each eighth of a turn of the frame. */
const handleCursors: Readonly<Record<number, readonly [CursorType, CursorType, CursorType, CursorType]>> = {
  0: ['grab', 'grab', 'grab', 'grab'],
  1: ['ew-resize', 'nwse-resize', 'ns-resize', 'nesw-resize'],
  2: ['ns-resize', 'nesw-resize', 'ew-resize', 'nwse-resize'],
  3: ['nesw-resize', 'ew-resize', 'nwse-resize', 'ns-resize'],
  4: ['nwse-resize', 'ns-resize', 'nesw-resize', 'ew-resize'],
};

/** `rotation` is in degrees, from -180 to 180. */
export function resizeCursor(handle: number, rotation: number): CursorType {
  // Each band of 45 degrees begins with its own edge, and opposite ones look the same.
  const band = Math.floor((rotation + 180 + 22.5) / 45) % 4;
  // For handle 1, a rotation of 0 gives floor(202.5 / 45) = 4, so band 0 and `ew-resize`; 45 gives
  // floor(5.5) = 5, so band 1 and `nwse-resize`. Both -180 and 180 end in band 0. An unknown
  // handle falls back to `default`.
  return handleCursors[handle]?.[band] ?? 'default';
}

/** Makes the selection larger or smaller by the handles of its frame. */
export class ResizeTool extends RecognizingTool {
  readonly wasmParentClassName = 'ZTResizeTool';

  protected makeRecognizers(): readonly InputProcessor[] {
    const target = {
      // The cursor's name doubles as the identity of the target, which lets the hover handler
      // below use `gestureTarget` as a cursor without a second hit test. A miss passes on the
      // empty answer, so no gesture starts.
      targetIdentifier: ({ point }: { point: object }) => {
        const hit = this.callExtensionParentMethod<{ element: Enumeration; rotation: number }>('hitTest', point);
        return hit && resizeCursor(hit.element.value, hit.rotation);
      },
      requireIdentifiedTargetToStart: true,
    };
    const drag = this.drag('ResizeDrag', {
      ...target,
      minDistancePending: 0,
      captureEverywhereOnStart: true,
      handler: this.forward('resizeAction'),
    });
    const hover = new HoverGestureRecognizer({
      ...target,
      gestureName: 'ResizeHover',
      handler: ({ final, gestureTarget, pointersDown }) => {
        const cursor = gestureTarget as CursorType;
        // Only handle 0 shows `grab`, so the resize arrows stay as they are while a pointer is
        // down.
        const shown = cursor === 'grab' && pointersDown > 0 ? 'grabbing' : cursor;
        this.sdk.cursor.internal.setResizeCursor(final ? undefined : shown);
      },
    });
    return [drag, hover];
  }
}

/** Turns the selection by the handle above its frame. */
export class RotateTool extends RecognizingTool {
  readonly wasmParentClassName = 'ZTRotateTool';

  protected makeRecognizers(): readonly InputProcessor[] {
    const target = {
      // There is a single handle here, so a constant name serves as the target. The comparison is
      // with undefined because any other answer of the engine counts as a hit.
      targetIdentifier: ({ point }: { point: object }) =>
        this.callExtensionParentMethod('hitTest', point) === undefined ? undefined : 'RotateButton',
      requireIdentifiedTargetToStart: true,
    };
    const drag = this.drag('RotateDrag', { ...target, minDistancePending: 0, handler: this.forward('rotateAction') });
    const turn = this.forwardTap('tapAction');
    const tap = new TapGestureRecognizer({
      ...target,
      gestureName: 'RotateTap',
      shouldAcceptInput: this.guard,
      maxSimultaneousGestures: 1,
      // `forwardTap` makes a handler for the event, but the recognizer reports other phases too.
      // Without this test they would reach `tapAction` as well.
      handler: (event: PointerGestureEvent) => {
        if (event.phase === GestureEventPhase.complete) turn(event);
      },
    });
    const hover = new HoverGestureRecognizer({
      ...target,
      gestureName: 'RotateHover',
      handler: ({ final, pointersDown }) => {
        const cursor = pointersDown > 0 ? 'grabbing' : 'grab';
        this.sdk.cursor.internal.setRotateCursor(final ? 'default' : cursor);
      },
    });
    return [drag, tap, hover];
  }
}
