import { shell, type WindowOptions } from '#platform/shell';

/** Just below full, which some graphics drivers need to draw a transparent window. */
const ALMOST_OPAQUE = 0.999999;

/** A window over the whole screen of which one sees only what its page draws. It is made hidden. */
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
