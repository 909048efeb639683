import { createRoot } from 'react-dom/client';
import { Overlays } from './overlays.tsx';
import { screens } from './screens.tsx';
import './overlays.css';

/** Each overlay and each remote control has its own window, as in the suite, so that keys go to the one in use. */
const shown = screens[new URLSearchParams(location.search).get('screen') ?? ''];
createRoot(document.querySelector('#root')!).render(shown ? <shown.Screen /> : <Overlays />);
