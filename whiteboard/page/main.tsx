import { createRoot } from 'react-dom/client';
import { board } from './board/index.ts';
import { BoardPage } from './board-page.tsx';
import { findLanguage } from './language.ts';

const language = findLanguage();
document.documentElement.lang = language.locale;
document.documentElement.dir = language.direction;

createRoot(document.getElementById('root')!).render(<BoardPage {...language} onCanvas={start} />);

function start(): void {
  board.start().catch((error) => {
    console.error('The whiteboard did not start:', error);
    board.fail();
  });
}

// The suite serves the page too, and it needs no worker to be found again in a browser without one.
navigator.serviceWorker
  ?.register('/whiteboard-worker.js')
  .catch((error) => console.warn('The board will not open without a network:', error));
