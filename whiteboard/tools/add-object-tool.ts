import { HoverGestureRecognizer, type InputProcessor, TapGestureRecognizer } from '#gestures';
import { RecognizingTool } from './recognizing-tool.ts';

/** Adds an object where a hand taps, or as large as it draws it. */
export class AddObjectTool extends RecognizingTool {
  readonly wasmParentClassName = 'ZTAddObjectTool';

  protected makeRecognizers(): readonly InputProcessor[] {
    const drag = this.drag('AddObjectDrag', { handler: this.forward('addObjectDragAction') });
    const tap = new TapGestureRecognizer({
      gestureName: 'AddObjectTap',
      handler: this.forwardTap('addObjectTapAction'),
      shouldCreateGesture: this.guard,
      maxSimultaneousGestures: 1,
    });
    const hover = new HoverGestureRecognizer({ gestureName: 'AddObjectHover', handler: this.forward('hoverAction') });
    return [drag, tap, ...this.zoom(drag), hover];
  }
}
