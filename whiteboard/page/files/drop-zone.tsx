import upload from '@mdi/svg/svg/tray-arrow-down.svg';
import { useEffect, useState } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { board, canvasId, useBoardState } from '../board/index.ts';
import { Glyph } from '../controls/index.ts';
import './files.css';

/** Imports files that are dropped anywhere on the page, and shows a hint while they are dragged over it. */
export function DropZone() {
  const { formatMessage } = useFormatter();
  const isReadonly = useBoardState(({ editor }) => editor.isReadonly);
  const isReady = useBoardState((state) => state.isReady);
  const isOver = useFilesOverPage(isReady && !isReadonly);
  if (!isOver) return null;
  return (
    <div className="DropZone">
      <p>
        <Glyph source={upload} />
        {formatMessage({ id: 'files.drop' })}
      </p>
    </div>
  );
}

function useFilesOverPage(isOpen: boolean): boolean {
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    const listeners = new AbortController();
    const listen = (type: 'dragover' | 'dragleave' | 'drop', hear: (event: DragEvent) => void) => {
      addEventListener(type, (event) => event.dataTransfer?.types.includes('Files') && hear(event), listeners);
    };
    // Otherwise the browser would open the file instead of the board.
    listen('dragover', (event) => {
      event.preventDefault();
      if (event.dataTransfer) event.dataTransfer.dropEffect = isOpen ? 'copy' : 'none';
      setOver(isOpen);
    });
    listen('dragleave', ({ relatedTarget }) => {
      if (!relatedTarget) setOver(false);
    });
    listen('drop', (event) => {
      event.preventDefault();
      setOver(false);
      const files = [...(event.dataTransfer?.files ?? [])];
      if (isOpen) void board.files.bring(files, { at: placeOf(event) });
    });
    return () => listeners.abort();
  }, [isOpen]);
  return isOver;
}

/** The place on the slide where the files were dropped. */
function placeOf({ clientX, clientY }: DragEvent) {
  const { left = 0, top = 0 } = document.getElementById(canvasId)?.getBoundingClientRect() ?? {};
  return board.sdk.renderer.modelPointFromInterfacePoint({ x: clientX - left, y: clientY - top });
}
