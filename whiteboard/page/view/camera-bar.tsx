import done from '@mdi/svg/svg/check.svg';
import fit from '@mdi/svg/svg/fit-to-screen-outline.svg';
import follow from '@mdi/svg/svg/image-filter-center-focus.svg';
import { useEffect } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';

/** Shown alone while the teacher places the frame that a recording shows. */
export function CameraBar() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ actions }) => actions);
  const { actions } = board.sdk;
  useEffect(() => board.showRecordingFrame(), [board]);
  useEffect(() => {
    const leave = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') board.finishRecordingFrame();
    };
    window.addEventListener('keydown', leave);
    return () => window.removeEventListener('keydown', leave);
  }, [board]);
  return (
    <div className="ToolDock">
      <div className="BoardBar" role="toolbar" aria-label={formatMessage({ id: 'menu.camera' })}>
        <BoardButton
          label={formatMessage({ id: 'action.zoomToFitCamera' })}
          icon={fit}
          labelled
          disabled={!state.canZoomToFitCamera}
          onPress={() => actions.zoomToFitCamera()}
        />
        {state.canToggleCameraIsFollowingZoom && (
          <BoardButton
            label={formatMessage({ id: 'action.toggleCameraIsFollowingZoom' })}
            icon={follow}
            labelled
            chosen={state.toggleCameraIsFollowingZoom}
            onPress={() => actions.toggleCameraIsFollowingZoom()}
          />
        )}
        <BoardButton
          label={formatMessage({ id: 'action.done' })}
          icon={done}
          labelled
          onPress={() => board.finishRecordingFrame()}
        />
      </div>
    </div>
  );
}
