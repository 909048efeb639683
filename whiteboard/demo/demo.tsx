import { useEffect } from 'react';
import { createRoot } from 'react-dom/client';
import { ProjectOrientation, ProjectRatio, WhiteboardCanvas, WhiteboardSDK, WhiteboardTool } from '../index.ts';

const sdk = new WhiteboardSDK();
Object.assign(window, { sdk, WhiteboardTool });
function App() {
  useEffect(() => {
    (async () => {
      await sdk.initialize({
        whiteboardCanvasId: 'whiteboard-canvas',
        whiteboardUnderlayContainerId: 'whiteboard-underlay-container',
      });
      sdk.settings.setUseTransparentBackground(true);
      sdk.settings.setUseMultitouchDrawing(true);
      await sdk.startNewFile('Demo', ProjectOrientation.Landscape, ProjectRatio.Widescreen);
      sdk.toolConfig.setIsZoomEnabled(false);
      sdk.editor.setTool(WhiteboardTool.Pen);
      Object.assign(window, { ready: true });
    })();
  }, []);
  return <WhiteboardCanvas onCanvasSizeChange={() => sdk.renderer.updateCanvasSize()} />;
}
createRoot(document.querySelector('#root')!).render(<App />);
