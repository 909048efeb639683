/*
 * Mounts the gallery; the page must contain an element `#root`.
 */
import { createRoot } from 'react-dom/client';
import { Gallery } from './gallery.tsx';

createRoot(document.querySelector('#root')!).render(<Gallery />);
