import { useBoard, useBoardState } from '../board/index.ts';
import { useSelectionPlace } from '../selection/use-selection-place.ts';
import { barPlaces } from './bar-layout.ts';
import { CameraBar } from './camera-bar.tsx';
import { PlayerBar } from './player-bar.tsx';

/** The controls of the sounds, videos and cameras on the board, each beside its object. */
export function MediaControls() {
  const { state } = useBoard(({ multimedia }) => multimedia);
  const selected = useBoard(({ editor }) => editor.selectedObjects).state;
  const lowered = useSelectionPlace()?.side === 'below' ? selected?.[0]?.uniqueId : undefined;
  const players = state.activePlayerIds.flatMap((id) => state.activePlayerState.get(id) ?? []);
  const floor = useBoardState((state) => state.floor);
  const places = barPlaces(players, { width: window.innerWidth, height: window.innerHeight - floor }, lowered);
  return players.map((player) => {
    const Bar = player.kind === 'camera' ? CameraBar : PlayerBar;
    return <Bar key={player.uniqueId} player={player} place={places.get(player.uniqueId)!} />;
  });
}
