import type { DrawnView, ToFrame } from '#platform/shell/wire';
import { element, place } from './element.ts';

/** What a page in a frame may use; without `cross-origin-isolated` it had no shared memory. */
const allowed = [
  'autoplay',
  'camera',
  'clipboard-read',
  'clipboard-write',
  'cross-origin-isolated',
  'display-capture',
  'fullscreen',
  'microphone',
]
  .map((feature) => `${feature} *`)
  .join('; ');

/** All but what would leave the frame: windows of its own, and another address for the whole screen. */
const permitted =
  'allow-scripts allow-same-origin allow-forms allow-modals allow-downloads allow-pointer-lock allow-orientation-lock';

/** One page. Its frame is never taken out of the document or moved there while it lives: that would load it anew. */
export class ViewFrame {
  readonly id: number;
  readonly frame: HTMLIFrameElement;
  #drawn: DrawnView;

  constructor(view: DrawnView, onLoad: () => void) {
    this.id = view.id;
    this.#drawn = view;
    this.frame = element('iframe', { name: view.name, allow: allowed, src: view.src });
    this.frame.setAttribute('sandbox', permitted);
    this.frame.addEventListener('load', onLoad);
  }

  draw(view: DrawnView, state: { depth: number; title: string; reachable: boolean }): void {
    const { frame } = this;
    frame.name = view.name;
    frame.title = state.title;
    frame.tabIndex = state.reachable && view.visible ? 0 : -1;
    frame.style.zIndex = String(state.depth);
    frame.classList.toggle('unseen', !view.visible);
    frame.classList.toggle('opaque', !view.transparent);
    if (view.bounds) place(frame, view.bounds);
    else Object.assign(frame.style, { left: '0', top: '0', width: '100%', height: '100%' });
    // By `replace`, for otherwise every load would be a step back in the history that all frames share.
    if (view.load !== this.#drawn.load) {
      frame.style.colorScheme = '';
      frame.contentWindow?.location.replace(view.src);
    }
    this.#drawn = view;
  }

  tell(message: ToFrame): void {
    this.frame.contentWindow?.postMessage(message, '*');
  }
}
