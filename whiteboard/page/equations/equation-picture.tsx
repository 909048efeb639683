import { useReducer } from 'react';
import { equationOf, typesetOf } from '#platform/engine/equations';

/** Minimum height above and below the baseline, so that several pictures stand on one line (em). */
const line = { top: -0.74, bottom: 0.24 };

/** An equation, drawn as on the board but in the colour of the text around it. */
export function EquationPicture({ tex }: { tex: string }) {
  const [, again] = useReducer((count: number) => count + 1, 0);
  const typeset = typesetOf(equationOf(tex), again);
  if (!typeset) return null;
  const { box, outlines, empty } = typeset;
  const [top, bottom] = [Math.min(box.top, line.top), Math.max(box.bottom, line.bottom)];
  const [width, height] = [box.right - box.left, bottom - top];
  return (
    <svg
      className="EquationPicture"
      viewBox={`${box.left} ${top} ${width} ${height}`}
      style={{ width: `${width}em`, height: `${height}em` }}
      aria-hidden
    >
      {outlines.map(({ path, color }) => (
        <path key={color ?? ''} d={path} fill={color ?? 'currentcolor'} />
      ))}
      {empty.map(({ left, top, right, bottom }) => (
        <rect key={`${left} ${top}`} x={left} y={top} width={right - left} height={bottom - top} rx="0.09" />
      ))}
    </svg>
  );
}
