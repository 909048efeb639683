import { useBoard } from '../board/index.ts';
import { useSelectionPlace } from '../selection/use-selection-place.ts';
import { CameraBar } from './camera-bar.tsx';
import { PlayerBar } from './player-bar.tsx';

/** The controls of the sounds, films and cameras on the board, each beside its object. */
export function MediaControls() {
  const { state } = useBoard(({ multimedia }) => multimedia);
  const selected = useBoard(({ editor }) => editor.selectedObjects).state;
  // There the object has a bar below it already.
  const isTaken = useSelectionPlace()?.side === 'below';
  return state.activePlayerIds.map((id) => {
    const player = state.activePlayerState.get(id);
    if (!player) return null;
    const Bar = player.kind === 'camera' ? CameraBar : PlayerBar;
    return <Bar key={id} player={player} isLower={isTaken && selected?.[0]?.uniqueId === id} />;
  });
}
