import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { FirstPage } from './first-page.tsx';

const root = document.getElementById('root');
if (!root) throw new Error('The page has no place to draw in');
createRoot(root).render(
  <StrictMode>
    <FirstPage />
  </StrictMode>,
);
