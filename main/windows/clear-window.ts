import { shell, type WindowOptions } from '#platform/shell';

/** Just below 1, because some graphics drivers need that to draw a transparent window. */
const ALMOST_OPAQUE = 0.999999;

/** Options for a hidden, transparent window over the whole screen, where only what the page draws is visible. */
export function clearWindow(): WindowOptions {
  return {
    frame: false,
    transparent: true,
    resizable: false,
    shadow: false,
    acceptFirstMouse: true,
    show: false,
    ...(process.env.QTS_GPU_DOWNGRADE_MODE !== 'true' && { opacity: ALMOST_OPAQUE }),
    ...(shell().platform === 'darwin' && { type: 'panel', fullScreenable: false }),
  };
}
