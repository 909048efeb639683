import { useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { addEquations } from '../equations/index.ts';
import {
  type ActionsState,
  type CursorState,
  defaultActionsState,
  defaultCursorState,
  defaultEditorState,
  defaultTextEditorState,
  defaultToolConfigurationState,
  type EditorState,
  ProjectOrientation,
  ProjectRatio,
  type TextEditorState,
  type ToolConfigurationState,
  WhiteboardCanvas,
  WhiteboardSDK,
  WhiteboardTool,
} from '../index.ts';
import { addMedia } from '../media/index.ts';
import { addObjects } from '../objects/index.ts';
import { addText } from '../text/index.ts';
import { TextBar } from './text-bar.tsx';
import { Toolbar } from './toolbar.tsx';

declare global {
  interface Window {
    /** Lets developers try the facade in the console. */
    whiteboard: WhiteboardSDK;
  }
}

const sdk = new WhiteboardSDK();
window.whiteboard = sdk;

/** With "?touch-server" in the address, a touch server on this computer draws too. */
const hasTouchServer = location.search.includes('touch-server');

function Demo() {
  const [editor, setEditor] = useState<EditorState>(defaultEditorState);
  const [actions, setActions] = useState<ActionsState>(defaultActionsState);
  const [toolConfig, setToolConfig] = useState<ToolConfigurationState>(defaultToolConfigurationState);
  const [{ suggestedCursor }, setCursor] = useState<CursorState>(defaultCursorState);
  const [textEditor, setTextEditor] = useState<TextEditorState>(defaultTextEditorState);
  const [isReady, setReady] = useState(false);

  useEffect(() => {
    const start = async () => {
      await sdk.initialize({
        whiteboardCanvasId: 'whiteboard-canvas',
        whiteboardUnderlayContainerId: 'whiteboard-underlay-container',
        onEditorStateChange: setEditor,
        onActionsStateChange: setActions,
        onToolConfigurationStateChange: setToolConfig,
        onTextEditorStateChange: setTextEditor,
        onCursorStateChange: setCursor,
        hotkeysUndoRedo: true,
      });
      addText(sdk);
      addObjects(sdk);
      addMedia(sdk);
      addEquations(sdk);
      sdk.settings.setUseTransparentBackground(true);
      sdk.settings.setUseMultitouchDrawing(true);
      await sdk.startNewFile('Demo', ProjectOrientation.Landscape, ProjectRatio.Widescreen);
      sdk.toolConfig.setIsZoomEnabled(false);
      sdk.toolConfig.setPenThickness(4);
      sdk.toolConfig.setPencilThickness(4);
      sdk.toolConfig.setHighlighterThickness(8);
      sdk.toolConfig.setHighlighterColorHex('#f9ff08');
      sdk.editor.setTool(WhiteboardTool.Pen);
      setReady(true);
    };
    start().catch((error) => console.error('The whiteboard did not start:', error));
  }, []);

  const isErasing = editor.tool === WhiteboardTool.LocalEraser;
  return (
    <>
      <WhiteboardCanvas
        loading={!isReady}
        suggestedCursor={suggestedCursor}
        showDynamicCursor={isErasing}
        dynamicCursorThickness={toolConfig.eraserThickness}
        useMacGesturesTUIO={hasTouchServer}
        onCanvasSizeChange={({ width, height, pixelRatio }) => sdk.renderer.updateCanvasSize(width, height, pixelRatio)}
      />
      {editor.isTextEditing && <TextBar sdk={sdk} state={textEditor} />}
      {isReady && <Toolbar sdk={sdk} editor={editor} actions={actions} toolConfig={toolConfig} />}
    </>
  );
}

createRoot(document.querySelector('#root')!).render(<Demo />);
