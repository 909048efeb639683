/*
 * Draws two white bar icons, a column of three dots and a grid of four squares; attributes passed
 * in override the defaults, which is how `ToolItem` sets their size to 100%.
 */
import type { SVGProps } from 'react';

export function MoreIcon(attributes: SVGProps<SVGSVGElement>) {
  return (
    <svg viewBox="0 0 32 32" width="32" height="32" fill="#FFFFFF" aria-hidden {...attributes}>
      {[9.33, 16, 22.67].map((y) => (
        <circle key={y} cx="16" cy={y} r="1.33" />
      ))}
    </svg>
  );
}

export function AppsIcon(attributes: SVGProps<SVGSVGElement>) {
  return (
    <svg viewBox="0 0 32 32" width="32" height="32" fill="#FFFFFF" aria-hidden {...attributes}>
      {[6, 17.5].flatMap((x) =>
        [6, 17.5].map((y) => <rect key={`${x} ${y}`} x={x} y={y} width="8.5" height="8.5" rx="2.2" />),
      )}
    </svg>
  );
}
