/*
 * Describes a tool that opens as a micro app under the name that the teacher sees. Its icon's
 * wheel is calculated by wheel() once, when the module loads.
 */
import { WindowOpenTarget } from '#common';
import type { LauncherTool } from './launcher-tool.ts';
import { toolIcon } from './tool-icon.tsx';

export const spinner: LauncherTool = {
  labelKey: 'tool.spinner',
  analyticsName: 'Spinner',
  menuPlacement: 'menu-bar',
  icon: toolIcon({
    name: 'spinner',
    size: 32,
    radius: 7.11111,
    stops: [
      [0, '#F56063'],
      [1, '#9806F5'],
    ],
    shadow: 0.05,
    clipped: true,
    glyph: (
      <>
        <path fill="currentColor" d={wheel({ x: 15.4, y: 16.7, inner: 2.6, outer: 8.7, segments: 8 })} />
        <path
          fill="currentColor"
          d="M25.9 5.6a.9.9 0 0 1 1 1.1l-1.1 4.3a.8.8 0 0 1-1.35.35l-3.3-3.3a.8.8 0 0 1 .4-1.35z"
        />
      </>
    ),
  }),
  launch: (launcher, label) => launcher.openMicroApp(WindowOpenTarget.SPINNER, label),
};

/** Returns the outline of a wheel's segments, with even gaps between them. */
function wheel(shape: { x: number; y: number; inner: number; outer: number; segments: number }): string {
  const { x, y, inner, outer, segments } = shape;
  const point = (radius: number, degrees: number) => {
    const angle = (degrees * Math.PI) / 180;
    return `${(x + radius * Math.cos(angle)).toFixed(2)} ${(y + radius * Math.sin(angle)).toFixed(2)}`;
  };
  // In degrees: 8 segments get 45 each. The angles cut off below need more than 22, so at most 16
  // segments work.
  const width = 360 / segments;
  return Array.from({ length: segments }, (_, index) => {
    const [from, to] = [index * width, (index + 1) * width];
    // The first of 8 segments runs from 3.2 to 41.8 degrees here, and from 11 to 34 at the inner
    // radius. The angles differ because the same gap takes a larger angle nearer the centre: 8.7 ×
    // sin 3.2° and 2.6 × sin 11° are both about 0.49.
    const outerArc = `${point(outer, from + 3.2)}A${outer} ${outer} 0 0 1 ${point(outer, to - 3.2)}`;
    return `M${point(inner, from + 11)}L${outerArc}L${point(inner, to - 11)}Z`;
  }).join('');
}
