import { useThree } from '@react-three/fiber';
import { useCallback, useEffect, useMemo, useRef } from 'react';
import {
  CameraRig,
  Felt,
  FixedBody,
  type FrameLoop,
  IdleFrameDetector,
  Physics,
  PrepareAssets,
  RingWall,
  SceneCanvas,
  StudioLight,
  useSimulation,
} from '#widgets/ui/scene';
import type { CoinRecord } from '../coins/coin-set.ts';
import type { Currency } from '../coins/coin-types.ts';
import { coinWorld } from '../coins/coin-world.ts';
import { Coin } from './coin.tsx';
import { CoinLights } from './coin-lights.tsx';
import { preloadCurrency, useCoinModels } from './coin-models.ts';

export interface CoinCanvasProps {
  coins: readonly CoinRecord[];
  /** Currency of the coins on the table. They are hidden until its models are loaded. */
  currency: Currency;
  /** The currency that will probably be needed next. Its models are loaded in the background. */
  preloadCurrency: Currency;
  /** There is a set of coins on the table. */
  showingCoins: boolean;
  frameloop: FrameLoop;
  /** Called once. */
  onSceneReady: () => void;
  onCurrencyAssetsReady: (currency: Currency) => void;
  /** Called when nothing has moved for a while. */
  onRequestIdleRender: () => void;
  onRequestActiveRender: () => void;
}

/** A 3D scene of a table on which coins fall. */
export default function CoinCanvas({ preloadCurrency: next, frameloop, ...scene }: CoinCanvasProps) {
  useEffect(() => preloadCurrency(next), [next]);
  return (
    <SceneCanvas frameloop={frameloop} cameraPosition={[0, 12, 8]}>
      <CoinScene {...scene} />
    </SceneCanvas>
  );
}

const start = { position: [0, 12, 15], target: [0, -28, 0] } as const;
const home = { position: [0, 10, 6], target: [0, -2, 0] } as const;

function CoinScene({
  coins,
  currency,
  showingCoins,
  onSceneReady,
  onCurrencyAssetsReady,
  onRequestIdleRender,
  onRequestActiveRender,
}: Omit<CoinCanvasProps, 'preloadCurrency' | 'frameloop'>) {
  const interacting = useRef(false);
  const models = useCoinModels(currency);
  useEffect(() => onCurrencyAssetsReady(currency), [currency, onCurrencyAssetsReady]);
  useReadyReport(onSceneReady);
  return (
    <>
      <StudioLight intensity={0.45} />
      <CoinLights />
      <PrepareAssets models={useMemo(() => [...models.values()], [models])} />
      <Physics gravity={coinWorld.gravity}>
        <Ground />
        <RingWall ring={coinWorld.ring} />
        {coins.map((coin) => (
          // No two coins start at the same position, not even in two sets. A key of both would keep a coin that has fallen.
          <Coin key={coin.position.join()} coin={coin} model={models.get(coin.type)} />
        ))}
        <RestDetector interacting={interacting} onIdle={onRequestIdleRender} />
      </Physics>
      <CameraRig
        home={home}
        start={start}
        isShowing={showingCoins}
        maxPolarAngle={Math.PI / 2 + 0.6}
        interacting={interacting}
        onTurnStart={onRequestActiveRender}
      />
    </>
  );
}

const tableTop = [{ halfExtents: [100, 5, 100], position: [0, -5, 0] }] as const;

/** The table top is invisible. Only the shadows on it and the felt below are drawn. */
function Ground() {
  return (
    <>
      <FixedBody boxes={tableTop} material={coinWorld.ground} />
      <Felt radius={7} shift={-0.5} />
      <mesh rotation={[-Math.PI / 2, 0, 0]} receiveShadow>
        <planeGeometry args={[200, 200]} />
        <shadowMaterial transparent opacity={0.6} />
      </mesh>
    </>
  );
}

function RestDetector({ interacting, onIdle }: { interacting: { current: boolean }; onIdle: () => void }) {
  const simulation = useSimulation();
  const isBusy = useCallback(() => simulation.isMoving || interacting.current, [simulation, interacting]);
  return <IdleFrameDetector isBusy={isBusy} onIdle={onIdle} />;
}

/** Reports after the next frame or, if none is drawn, soon after. */
function useReadyReport(onSceneReady: () => void): void {
  const invalidate = useThree((state) => state.invalidate);
  const report = useRef<() => void>(onSceneReady);
  useEffect(() => {
    const tell = () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
      report.current();
      report.current = () => {};
    };
    const frame = requestAnimationFrame(tell);
    const timer = setTimeout(tell, 150);
    invalidate();
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [invalidate]);
}
