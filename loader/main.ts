import type { BridgedWindow } from '#bridge';
import { isMicroAppName } from '#common';
import { MicroAppLoader } from './micro-app-loader.ts';

const { deskhost } = window as Window & BridgedWindow;
const root = document.getElementById('root');
const app = root?.dataset.app ?? '';
if (!root || !isMicroAppName(app) || !deskhost) throw new Error('This page frames an app in a window of the suite');
Object.assign(console, deskhost.logUtil);
const loader = new MicroAppLoader(app, deskhost);
// The window is seen as soon as this page has loaded, and the app must not keep it waiting.
window.addEventListener('load', () => root.prepend(loader.frame));
import('./mask.tsx').then(({ showMask }) => showMask(root.querySelector('.Loader-mask')!, loader));
