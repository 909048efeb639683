import type { ComponentType, ReactNode, SVGProps } from 'react';

export type IconComponent = ComponentType<SVGProps<SVGSVGElement>>;

export interface ToolDrawing {
  /** Makes the icon's gradient and clip ids unique in the page. */
  name: string;
  size: number;
  radius: number;
  /** The background's colours from top to bottom, each with its offset. */
  stops: readonly [offset: number, color: string][];
  shadow: number;
  clipped: boolean;
  /** The icon's content, in the current colour. */
  glyph: ReactNode;
}

/** Attributes for the lines of a glyph. */
export const stroke = {
  fill: 'none',
  stroke: 'currentColor',
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
} as const;

/** Creates an icon: a white glyph with a soft shadow on a coloured, rounded square. */
export function toolIcon(drawing: ToolDrawing): IconComponent {
  return (attributes) => <ToolIcon drawing={drawing} {...attributes} />;
}

function ToolIcon({ drawing, ...attributes }: SVGProps<SVGSVGElement> & { drawing: ToolDrawing }) {
  const { name, size, radius, stops, shadow, clipped, glyph } = drawing;
  const ground = `tool-icon-${name}-ground`;
  const outline = `tool-icon-${name}-outline`;
  const square = { width: size, height: size, rx: radius };
  return (
    <svg viewBox={`0 0 ${size} ${size}`} width={size} height={size} aria-hidden {...attributes}>
      <defs>
        <linearGradient id={ground} x1={size / 2} y1="0" x2={size / 2} y2={size} gradientUnits="userSpaceOnUse">
          {stops.map(([offset, color]) => (
            <stop key={offset} offset={offset} stopColor={color} />
          ))}
        </linearGradient>
        {clipped && (
          <clipPath id={outline}>
            <rect {...square} />
          </clipPath>
        )}
      </defs>
      <g clipPath={clipped ? `url(#${outline})` : undefined}>
        <rect {...square} fill={`url(#${ground})`} />
        {[1.5, 1, 0.5].map((shift) => (
          <g key={shift} color="#000000" opacity={shadow} transform={`translate(0 ${shift})`}>
            {glyph}
          </g>
        ))}
        <g color="#FFFFFF">{glyph}</g>
      </g>
    </svg>
  );
}
