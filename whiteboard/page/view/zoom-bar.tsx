import fit from '@mdi/svg/svg/fit-to-page-outline.svg';
import frame from '@mdi/svg/svg/image-filter-center-focus.svg';
import zoomOut from '@mdi/svg/svg/minus.svg';
import zoomIn from '@mdi/svg/svg/plus.svg';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton, SettledStatus } from '../controls/index.ts';

export function ZoomBar() {
  const formatter = useFormatter();
  const { formatMessage } = formatter;
  const { board, state } = useBoard(({ actions }) => actions);
  const zoom = useBoard(({ renderer }) => renderer.interfaceZoom).state;
  const percentage = formatter.formatNumber(zoom, { style: 'percent' });
  const { actions } = board.sdk;
  return (
    <div className="BoardBar ZoomBar" role="toolbar" aria-label={formatMessage({ id: 'zoom.label' })}>
      <BoardButton
        label={formatMessage({ id: 'zoom.out' })}
        icon={zoomOut}
        disabled={!state.canZoomOut}
        onPress={() => actions.zoomOut()}
      />
      <BoardButton
        label={formatMessage({ id: 'zoom.reset' })}
        className="ZoomValue"
        disabled={!state.canResetZoom}
        onPress={() => actions.resetZoom()}
      >
        {percentage}
      </BoardButton>
      <BoardButton
        label={formatMessage({ id: 'zoom.in' })}
        icon={zoomIn}
        disabled={!state.canZoomIn}
        onPress={() => actions.zoomIn()}
      />
      <BoardButton
        label={formatMessage({ id: 'zoom.fit' })}
        icon={fit}
        disabled={!state.canZoomToFitContent}
        onPress={() => actions.zoomToFitContent()}
      />
      <BoardButton
        label={formatMessage({ id: 'action.zoomToFitCamera' })}
        icon={frame}
        disabled={!state.canZoomToFitCameraIfNeeded}
        onPress={() => actions.zoomToFitCameraIfNeeded()}
      />
      <SettledStatus text={percentage} />
    </div>
  );
}
