import { useEffect } from 'react';
import { board } from '../board/index.ts';

export function DropZone() {
  useEffect(() => {
    const over = (event: DragEvent) => event.preventDefault();
    const drop = (event: DragEvent) => {
      event.preventDefault();
      board.sdk.import.importFiles([...(event.dataTransfer?.files ?? [])]).catch((error) => console.error(error));
    };
    addEventListener('dragover', over);
    addEventListener('drop', drop);
    return () => {
      removeEventListener('dragover', over);
      removeEventListener('drop', drop);
    };
  });
  return null;
}
