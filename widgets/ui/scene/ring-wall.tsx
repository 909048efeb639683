import { useMemo } from 'react';
import { FixedBody } from './physics.tsx';
import { type Ring, ringBoxes, wallMaterial } from './ring-boxes.ts';

/** An invisible wall that keeps dice and coins on the table. */
export function RingWall({ ring }: { ring: Ring }) {
  const boxes = useMemo(() => ringBoxes(ring), [ring]);
  return <FixedBody boxes={boxes} material={wallMaterial} />;
}
