import { useEffect, useState } from 'react';
import type { ToolImage } from '../tools/index.ts';

export type ImageVariant = 'avatar' | 'icon';

/** "failed" is also used if there is no image. Initials are shown instead. */
export type ImageState = 'loading' | 'ready' | 'failed';

const AVATAR_WAIT = 4000;
const RETRY_DELAY = 150;
const MAX_RETRIES = 10;

/** Icons that were loaded before are shown immediately. */
const loadedIcons = new Set<string>();

/**
 * Returns the loading state of a tool's image. The teacher's own photo gets more time, because it comes from the
 * network.
 */
export function useToolImage(image: ToolImage | undefined, variant: ImageVariant): ImageState {
  const [state, setState] = useState<ImageState>(() => firstState(image, variant));
  useEffect(() => {
    setState(firstState(image, variant));
    if (firstState(image, variant) === 'ready') return;
    const run = new AbortController();
    const result =
      variant === 'icon' && typeof image === 'string' ? loadIcon(image, run.signal) : loadAvatar(image, run.signal);
    result.then((next) => run.signal.aborted || setState(next));
    return () => run.abort();
  }, [image, variant]);
  return state;
}

function firstState(image: ToolImage | undefined, variant: ImageVariant): ImageState {
  if (image === undefined) return 'loading';
  if (typeof image !== 'string') return 'ready';
  return variant === 'icon' && loadedIcons.has(image) ? 'ready' : 'loading';
}

async function loadIcon(address: string, signal: AbortSignal): Promise<ImageState> {
  for (let retry = 0; retry <= MAX_RETRIES && !signal.aborted; retry++) {
    if (retry > 0) await pause(RETRY_DELAY, signal);
    if (await loads(address)) {
      loadedIcons.add(address);
      return 'ready';
    }
  }
  return 'failed';
}

async function loadAvatar(image: ToolImage | undefined, signal: AbortSignal): Promise<ImageState> {
  const wait = pause(AVATAR_WAIT, signal);
  const hasLoaded = typeof image === 'string' && (await loads(image));
  // If there is no image yet, the profile may still bring one.
  if (hasLoaded || image === undefined) await wait;
  return hasLoaded ? 'ready' : 'failed';
}

function loads(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const picture = new Image();
    picture.onload = () => resolve(true);
    picture.onerror = () => resolve(false);
    picture.src = address;
  });
}

function pause(milliseconds: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, milliseconds);
    signal.addEventListener('abort', () => {
      clearTimeout(timer);
      resolve();
    });
  });
}
