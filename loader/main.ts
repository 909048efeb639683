import type { BridgedWindow } from '#bridge';
import { isMicroAppName } from '#common';
import { classesOf, isLoading, MicroAppLoader } from './micro-app-loader.ts';

/** How long the mask shows only the app's icon, without a text. */
const TIMEOUT = 1000;

const { deskhost } = window as Window & BridgedWindow;
const root = document.getElementById('root');
const mask = root?.querySelector('.Loader-mask');
const app = root?.dataset.app ?? '';
if (!root || !mask || !isMicroAppName(app) || !deskhost)
  throw new Error('This page frames an app in a window of the suite');
Object.assign(console, deskhost.logUtil);

const loader = new MicroAppLoader(app, deskhost);
// The suite shows the window as soon as this page has loaded. Loading the app first would delay that.
window.addEventListener('load', () => root.prepend(loader.frame));

// The mask's texts take longer to load than most apps and would delay them, so they are loaded only when needed.
let isMaskThere = false;
const fillMask = async () => {
  if (isMaskThere) return;
  isMaskThere = true;
  const { showMask } = await import('./mask.tsx');
  showMask(mask, loader);
};
setTimeout(() => isLoading(loader.state.getState()) && fillMask(), TIMEOUT);
loader.state.subscribe((state) => {
  mask.className = classesOf('Loader-mask', state);
  if (state.isAuthError || state.isAuthTimeout || state.isOffline) fillMask();
});
