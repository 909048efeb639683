import { CuboidCollider, RigidBody } from '@react-three/rapier';
import { type Ring, ringBoxes } from './ring-boxes.ts';

/** An invisible wall that keeps dice and coins on the table. */
export function RingWall(ring: Ring) {
  return (
    <RigidBody type="fixed" colliders={false}>
      {ringBoxes(ring).map(({ position, turn, halfExtents }) => (
        <CuboidCollider
          key={turn}
          args={halfExtents}
          position={position}
          rotation={[0, turn, 0]}
          restitution={1}
          friction={0}
        />
      ))}
    </RigidBody>
  );
}
