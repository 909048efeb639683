import { createRoot } from 'react-dom/client';
import { Overlays } from './overlays.tsx';
import { screens } from './screens.tsx';
import './overlays.css';

/** Every overlay and every remote control has a window to itself, as they would: the keys go to the one in use. */
const shown = screens[new URLSearchParams(location.search).get('screen') ?? ''];
createRoot(document.querySelector('#root')!).render(shown ? <shown.Screen /> : <Overlays />);
