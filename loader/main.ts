import type { BridgedWindow } from '#bridge';
import { isMicroAppName } from '#common';
import { MicroAppLoader } from './micro-app-loader.ts';

const { deskhost } = window as Window & BridgedWindow;
const root = document.getElementById('root');
const app = root?.dataset.app ?? '';
if (!root || !isMicroAppName(app) || !deskhost) throw new Error('This page frames an app in a window of the suite');
Object.assign(console, deskhost.logUtil);
// The app loads at once, and the mask beside it.
const loader = new MicroAppLoader(app, deskhost);
root.append(loader.frame);
import('./mask.tsx').then(({ showMask }) => showMask(root, loader));
