import { deviceHooks } from './device-hooks.ts';
import { eachPicture, release } from './element.ts';
import type { Player, PlayerEvents, PlayerProblem } from './player.ts';

/** Shows this computer's camera. While paused it shows the last picture, and the camera is free for others. */
export class CameraPlayer implements Player {
  readonly duration = 0;
  time = 0;
  volume = 0;
  rate = 1;
  isLooping = false;
  readonly #element = document.createElement('video');
  readonly #events: PlayerEvents;
  readonly #end = new AbortController();
  #isPlaying = false;
  #problem: PlayerProblem | undefined;
  #stream: MediaStream | undefined;
  /** The last picture before it was paused. */
  #still: ImageBitmap | undefined;

  constructor(events: PlayerEvents) {
    this.#events = events;
    this.#element.muted = true;
    eachPicture(this.#element, this.#end.signal, () => {
      this.#forgetStill();
      events.painted();
    });
  }

  get isPlaying(): boolean {
    return this.#isPlaying;
  }

  get problem(): PlayerProblem | undefined {
    return this.#problem;
  }

  get picture(): CanvasImageSource | undefined {
    if (this.#still) return this.#still;
    return this.#element.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA ? this.#element : undefined;
  }

  play(): void {
    if (this.#isPlaying) return;
    this.#isPlaying = true;
    this.#problem = undefined;
    deviceHooks.RequestAreDevicesAvailable((cameras = []) => {
      const camera = cameras.find((id) => id !== '') ?? '';
      deviceHooks.RequestMediaStream('video', camera, '', false, (stream) => {
        if (stream) this.#show(stream);
        else this.#fail(cameras.length === 0 ? 'cameraMissing' : undefined);
      });
    });
  }

  pause(): void {
    if (!this.#isPlaying) return;
    this.#isPlaying = false;
    if (!this.#stream) return;
    createImageBitmap(this.#element).then(
      (still) => {
        if (this.#isPlaying || this.#end.signal.aborted) still.close();
        else this.#still = still;
        this.#close();
      },
      () => this.#close(),
    );
  }

  release(): void {
    this.#isPlaying = false;
    this.#end.abort();
    this.#close();
    this.#forgetStill();
    release(this.#element);
  }

  #show(stream: MediaStream): void {
    if (!this.#isPlaying || this.#stream) {
      // It was paused in the meantime.
      stop(stream);
      return;
    }
    this.#stream = stream;
    this.#element.srcObject = stream;
    this.#element.play().catch((error) => console.warn('The camera’s pictures don’t come:', error));
    for (const track of stream.getTracks()) track.addEventListener('ended', () => this.#fail('cameraMissing'));
    this.#events.changed();
  }

  /** The camera can't be used: it is forbidden, missing, or in use by another program. */
  async #fail(problem?: PlayerProblem): Promise<void> {
    if (!this.#isPlaying) return;
    this.#isPlaying = false;
    this.#close();
    this.#problem = problem ?? ((await isForbidden()) ? 'cameraForbidden' : 'cameraMissing');
    this.#events.changed();
  }

  #close(): void {
    if (this.#isPlaying || !this.#stream) return;
    stop(this.#stream);
    this.#stream = undefined;
    this.#element.srcObject = null;
    this.#events.painted();
  }

  #forgetStill(): void {
    this.#still?.close();
    this.#still = undefined;
  }
}

function stop(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

async function isForbidden(): Promise<boolean> {
  try {
    return (await navigator.permissions.query({ name: 'camera' as PermissionName })).state !== 'granted';
  } catch {
    return false;
  }
}
