/*
 * Draws the launcher's icons as inline SVG. Each tool icon is plain data, a `Drawing`, which
 * `ToolIcon` turns into a gradient square with a glyph on it; `getToolIcon` finds the component
 * for a tool. Glyphs use the current colour, so the same shapes serve for the dark shadow and the
 * white front. The icons for the More and Apps buttons are drawn directly, without a ground.
 */
import type { ComponentType, ReactNode, SVGProps } from 'react';
import { Tool } from '#common';

export type IconComponent = ComponentType<SVGProps<SVGSVGElement>>;

interface Drawing {
  /** Keeps its gradient and clip apart from the other icons', which share the page's ids. */
  name: string;
  /**
   * Side of the square view box, and the width and height unless the caller passes others. The
   * glyph's coordinates are in this unit.
   */
  size: number;
  /**
   * Corner radius in the same unit. 8 of 36 and 7.11 of 32 are the same proportion, so the corners
   * match when icons of both sizes are shown equally large.
   */
  radius: number;
  /** Top and bottom of the ground, each with its offset. */
  stops: readonly [offset: number, color: string][];
  /**
   * Opacity of each of the three shadow copies. Where all overlap they add up: 0.05 gives 1 −
   * 0.95³, about 0.14.
   */
  shadow: number;
  /**
   * Whether the glyph and its shadow are cut off at the edge of the rounded square.
   */
  clipped: boolean;
  /** Drawn in the current colour. */
  glyph: ReactNode;
}

/**
 * Spread into a glyph's lines; the width is left out because it differs from path to path.
 */
const stroke = { fill: 'none', stroke: 'currentColor', strokeLinecap: 'round', strokeLinejoin: 'round' } as const;

const annotate: Drawing = {
  name: 'annotate',
  size: 36,
  radius: 8,
  stops: [
    [0, '#EF7C00'],
    [1, '#FF2B00'],
  ],
  shadow: 0.04,
  clipped: true,
  glyph: (
    <>
      <path
        {...stroke}
        strokeWidth="2.3"
        d="M17.5 8.3H12A3.7 3.7 0 0 0 8.3 12v12a3.7 3.7 0 0 0 3.7 3.7h12a3.7 3.7 0 0 0 3.7-3.7v-4.5"
      />
      <path
        {...stroke}
        strokeWidth="2"
        d="M12.3 22.6c1.1-3.3 3.2-5.4 4.4-4.7 1.3.8-1.3 3.7-.2 4.6 1 .8 2.6-.5 3.8-1.4"
      />
      <path
        fill="currentColor"
        d="M19.7 17.9l.5-2.6a1.5 1.5 0 0 1 .4-.8l6.6-6.6a2.05 2.05 0 0 1 2.9 2.9l-6.6 6.6a1.5 1.5 0 0 1-.8.4l-2.6.5a.35.35 0 0 1-.4-.4z"
      />
    </>
  ),
};

/**
 * The gradient reaches its last colour at about 25 of 36 units, and the ground below that is
 * plain.
 */
const whiteboard: Drawing = {
  name: 'whiteboard',
  size: 36,
  radius: 8,
  stops: [
    [0, '#8E9DE4'],
    [0.700813, '#454E9E'],
  ],
  shadow: 0.05,
  clipped: false,
  glyph: (
    <path
      {...stroke}
      strokeWidth="3.5"
      d="M7.8 23.6C10.3 15.2 15.7 9 19.8 9.6c4.7.7 3.3 8.5-1.1 12.8-3.3 3.2-7.3 3.3-7.4.2-.1-3.4 5-5.5 9.3-4.5 3.2.7 4.7 3.4 7.8 3.9"
    />
  ),
};

/**
 * The frame's line is open at the bottom from 11.2 to 24.8, and the block from 13.9 to 22.1 sits
 * in that opening, 2.7 units from either end. Both are centred on 18, half the size.
 */
const corvela: Drawing = {
  name: 'corvela',
  size: 36,
  radius: 8,
  stops: [
    [0, '#65A8D9'],
    [1, '#02538F'],
  ],
  shadow: 0.05,
  clipped: true,
  glyph: (
    <>
      <path
        {...stroke}
        strokeWidth="2.3"
        d="M11.2 23.9h-.4A2.8 2.8 0 0 1 8 21.1v-9.3A2.8 2.8 0 0 1 10.8 9h14.4a2.8 2.8 0 0 1 2.8 2.8v9.3a2.8 2.8 0 0 1-2.8 2.8h-.4"
      />
      <path {...stroke} strokeWidth="2.3" d="M18 19.4v-6.1M14.9 15.9l3.1-3.1 3.1 3.1" />
      <rect fill="currentColor" x="13.9" y="22.1" width="8.2" height="6" rx="1.5" />
    </>
  ),
};

/**
 * The arc takes the long way round a centre near 18, 19.15, which leaves the dial open at the
 * bottom.
 */
const gauge: Drawing = {
  name: 'gauge',
  size: 36,
  radius: 8,
  stops: [
    [0, '#77B42D'],
    [1, '#00726B'],
  ],
  shadow: 0.05,
  clipped: false,
  glyph: (
    <>
      <path {...stroke} strokeWidth="2.4" d="M9.23 25.1A10.6 10.6 0 1 1 26.77 25.1" />
      <path {...stroke} strokeWidth="1.7" d="M12 19.2h1.2M13.7 14.7l.9.9M18 12.9v1.2M24 19.2h-1.2" />
      <path fill="currentColor" d="M16.33 19.9l6.3-6.3c.5-.5 1.2.1.9.7l-3.9 8a2.32 2.32 0 1 1-3.3-2.4z" />
    </>
  ),
};

/**
 * `wheel` is called while the module loads, above its own declaration. That works because function
 * declarations are hoisted; a constant holding an arrow function would fail here. The wheel lies
 * left of and below the middle, which leaves room for the pointer at the top right.
 */
const spinner: Drawing = {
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
};

/**
 * The ring's outer edge is at 17.7 − 7.7 − 1.1 = 8.9, and the stem of the button runs down to 9.5,
 * so the two join without a gap.
 */
const timer: Drawing = {
  name: 'timer',
  size: 32,
  radius: 7.1111,
  stops: [
    [0, '#FF3800'],
    [1, '#F0389F'],
  ],
  shadow: 0.05,
  clipped: true,
  glyph: (
    <>
      <circle {...stroke} strokeWidth="2.2" cx="16" cy="17.7" r="7.7" />
      <path {...stroke} strokeWidth="2.2" d="M13.6 6.6h4.8M16 6.9v2.6M22.1 10.5l1.2-1.2M16 17.7l3.1-3.4" />
    </>
  ),
};

/**
 * The components are created once, when the module loads. Creating them during rendering would
 * give React a new type each time, and it would mount the icon again.
 */
const icons: Readonly<Partial<Record<Tool, IconComponent>>> = {
  [Tool.AppAnnotate]: (attributes) => <ToolIcon drawing={annotate} {...attributes} />,
  [Tool.AppZenthra]: (attributes) => <ToolIcon drawing={whiteboard} {...attributes} />,
  [Tool.AppCorvela]: (attributes) => <ToolIcon drawing={corvela} {...attributes} />,
  [Tool.AppAmpliro]: (attributes) => <ToolIcon drawing={gauge} {...attributes} />,
  [Tool.AppAmpliroPilot]: (attributes) => <ToolIcon drawing={gauge} {...attributes} />,
  [Tool.AppSpinner]: (attributes) => <ToolIcon drawing={spinner} {...attributes} />,
  [Tool.AppTimer]: (attributes) => <ToolIcon drawing={timer} {...attributes} />,
};

/** The icon that ships with the launcher; widgets bring their own. */
export function getToolIcon(tool: Tool): IconComponent | undefined {
  return icons[tool];
}

/**
 * The dots are 6.67 units apart around the middle, 16. The caller's attributes come last, so they
 * can replace the size and the fill.
 */
export function MoreIcon(attributes: SVGProps<SVGSVGElement>) {
  return (
    <svg viewBox="0 0 32 32" width="32" height="32" fill="#FFFFFF" aria-hidden {...attributes}>
      {[9.33, 16, 22.67].map((y) => (
        <circle key={y} cx="16" cy={y} r="1.33" />
      ))}
    </svg>
  );
}

/**
 * Four squares with a gap of 3 units: the first ends at 6 + 8.5 = 14.5 and the next begins at
 * 17.5. It ends at 26, which leaves the margin of 6 on that side too.
 */
export function AppsIcon(attributes: SVGProps<SVGSVGElement>) {
  return (
    <svg viewBox="0 0 32 32" width="32" height="32" fill="#FFFFFF" aria-hidden {...attributes}>
      {[6, 17.5].flatMap((x) =>
        [6, 17.5].map((y) => <rect key={`${x} ${y}`} x={x} y={y} width="8.5" height="8.5" rx="2.2" />),
      )}
    </svg>
  );
}

/** A white glyph over its soft shadow on a coloured, rounded square. */
function ToolIcon({ drawing, ...attributes }: SVGProps<SVGSVGElement> & { drawing: Drawing }) {
  const { name, size, radius, stops, shadow, clipped, glyph } = drawing;
  // Two icons with the same drawing share these ids. That does no harm while their definitions are
  // equal, but two different drawings need different names.
  const ground = `tool-icon-${name}-ground`;
  const outline = `tool-icon-${name}-outline`;
  // Used for both the ground and the clip, so their edges coincide.
  const square = { width: size, height: size, rx: radius };
  // The shadow is three faint black copies of the glyph, moved down by 1.5, 1 and 0.5 units, with
  // the white glyph painted last, on top. The `color` of each group is what `currentColor` takes
  // up. Stops are keyed by offset, so a drawing can't have two at the same one.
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

/** The outline of a wheel's segments, with even gaps between them. */
function wheel(shape: { x: number; y: number; inner: number; outer: number; segments: number }): string {
  const { x, y, inner, outer, segments } = shape;
  // Zero degrees points right, and angles grow clockwise because y points down in SVG. For the
  // spinner, radius 2.6 at 11 degrees gives "17.95 17.20".
  const point = (radius: number, degrees: number) => {
    const angle = (degrees * Math.PI) / 180;
    return `${(x + radius * Math.cos(angle)).toFixed(2)} ${(y + radius * Math.sin(angle)).toFixed(2)}`;
  };
  // Eight segments are 45 degrees each. The insets and arc flags below suit 2 to 16 segments; with
  // more, the inner corners would cross, as they take 22 degrees off each segment.
  const width = 360 / segments;
  return Array.from({ length: segments }, (_, index) => {
    const [from, to] = [index * width, (index + 1) * width];
    // The inset is smaller outside than inside because a degree is longer there: 3.2 degrees at
    // radius 8.7 and 11 degrees at 2.6 are both about half a unit. The gaps are therefore about
    // one unit wide along their whole length. Other radii need other insets.
    const outerArc = `${point(outer, from + 3.2)}A${outer} ${outer} 0 0 1 ${point(outer, to - 3.2)}`;
    return `M${point(inner, from + 11)}L${outerArc}L${point(inner, to - 11)}Z`;
  }).join('');
}
