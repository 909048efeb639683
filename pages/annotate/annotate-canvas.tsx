import { TavloLoading } from '#design';
import { WhiteboardCanvas, WhiteboardTool } from '#whiteboard';
import { annotateController, useAnnotateStore } from './store/index.ts';

interface AnnotateCanvasProps {
  whiteboardCanvasId: string;
  videoCanvasId: string;
  useMacGesturesTUIO: boolean;
}

/** The transparent layer over the screen. Shows a message while the engine is starting. */
export function AnnotateCanvas({ whiteboardCanvasId, videoCanvasId, useMacGesturesTUIO }: AnnotateCanvasProps) {
  const isVisible = useAnnotateStore(({ controls }) => controls.showDrawings);
  const isLoading = useAnnotateStore(({ initializing }) => initializing);
  const eraserThickness = useAnnotateStore(({ toolConfig }) => toolConfig.eraserThickness);
  const suggestedCursor = useAnnotateStore(({ cursor }) => cursor.suggestedCursor);
  const isErasing = useAnnotateStore(({ editor }) => editor.tool === WhiteboardTool.LocalEraser);
  return (
    <WhiteboardCanvas
      whiteboardCanvasId={whiteboardCanvasId}
      whiteboardUnderlayContainerId={videoCanvasId}
      visible={isVisible}
      loading={isLoading}
      loadingIndicator={<TavloLoading size="large" />}
      suggestedCursor={suggestedCursor}
      showDynamicCursor={isErasing}
      dynamicCursorThickness={eraserThickness}
      useMacGesturesTUIO={useMacGesturesTUIO}
      onCanvasSizeChange={({ width, height, pixelRatio }) =>
        annotateController.updateCanvasSize(width, height, pixelRatio)
      }
    />
  );
}
