import type { Vector } from '#widgets/ui/scene';

/** Ambient light and five lamps. Only the first lamp casts shadows, because they take the most rendering time. */
export function CoinLights() {
  return (
    <>
      <ambientLight color="#ffffff" intensity={0.6} />
      <directionalLight
        position={[30, 50, 30]}
        color="#fff5e6"
        intensity={0.8}
        castShadow
        shadow-mapSize={[256, 256]}
        shadow-bias={-0.0005}
        shadow-radius={5}
      >
        <orthographicCamera attach="shadow-camera" args={[-8, 8, 8, -8, 0.5, 100]} />
      </directionalLight>
      {others.map(({ position, color, intensity }) => (
        <directionalLight key={position.join()} position={position} color={color} intensity={intensity} />
      ))}
    </>
  );
}

const others: readonly { position: Vector; color: string; intensity: number }[] = [
  { position: [-25, 40, -25], color: '#e6f0ff', intensity: 0.6 },
  { position: [15, -10, 15], color: '#e6f0ff', intensity: 1.8 },
  { position: [-15, -10, -15], color: '#e6f0ff', intensity: 0.4 },
  { position: [0, 40, 0], color: '#e6f0ff', intensity: 0.5 },
];
