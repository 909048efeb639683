import { useMemo } from 'react';

/** A CSS cursor: a ring about as wide as the tool, with its hot spot in the middle. */
export function useCircleCursor(thickness = 10, color = 'darkgray'): string {
  return useMemo(() => circleCursor(thickness, color), [thickness, color]);
}

function circleCursor(thickness: number, color: string): string {
  const diameter = Math.max(thickness, 2) - 1;
  const side = diameter + 2;
  const middle = side / 2;
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" height="${side}" width="${side}">` +
    `<circle stroke="${color}" stroke-width="2" fill="none" cx="${middle}" cy="${middle}" r="${diameter / 2}"/></svg>`;
  return `url('data:image/svg+xml;utf8,${svg}') ${middle} ${middle}, auto`;
}
