import { useEffect, useState } from 'react';
import { classes, TavloLoading, VisuallyHidden } from '#design';
import { useFormatter } from '#i18n/suite';
import { LinkErrorModal } from '../link-error-modal.tsx';
import { useFeatureFlags, useFeatureFlagsLogger, useNativeMessages } from '../messages/index.ts';
import { AnnotateCanvas } from './annotate-canvas.tsx';
import { AnnotateConfirm } from './annotate-confirm.tsx';
import { AnnotateControls } from './annotate-controls.tsx';
import { AnnotateStatus } from './annotate-status.tsx';
import { cancelCapture } from './capture/screen-capture.ts';
import { AnnotateScreenshotModal } from './capture/screenshot-modal.tsx';
import { ClipboardNotification } from './clipboard-notification.tsx';
import { discardAndClose } from './close-annotate.ts';
import { annotateController, annotateStore, useAnnotateStore } from './store/index.ts';
import { useAnnotateMessages } from './use-annotate-messages.ts';
import { useArrowNavigation } from './use-arrow-navigation.ts';
import { UtilityBeltOverlay } from './utility-belt-overlay.tsx';
import { renderControlIcon } from './vocabulary/index.ts';
import './annotate.css';

const WHITEBOARD_CANVAS = 'whiteboard-canvas';
const VIDEO_CANVAS = 'video-canvas';

export interface AnnotatePageProps {
  onMessageInterfaceReady: () => void;
  onFeatureFlagInterfaceReady: () => void;
  getProcessPlatform: () => Promise<string> | undefined;
}

/** The layer for drawing over everything on the screen. */
export function AnnotatePage(props: AnnotatePageProps) {
  useAnnotateMessages();
  useNativeMessages(props);
  useFeatureFlags(props);
  useFeatureFlagsLogger();
  useArrowNavigation();
  useEscape();
  useTitle();
  const platform = usePlatform(props.getProcessPlatform);
  const isAsking = useAnnotateStore(({ dialogs }) => dialogs.showAnnotateConfirm);
  const isPictured = useAnnotateStore(({ controls }) => controls.showDrawings && !controls.showControls);
  const isPictureComing = useAnnotateStore(({ dialogs }) => dialogs.isPictureComing);
  useEffect(() => {
    annotateController.initializeWhiteboard(WHITEBOARD_CANVAS, VIDEO_CANVAS);
    return () => annotateController.destroyWhiteboard();
  }, []);
  return (
    <div id="annotate-window" className={classes(isAsking && 'ShowAnnotateConfirm')}>
      <AnnotateStatus />
      <ClipboardNotification />
      <UtilityBeltOverlay />
      <AnnotateCanvas
        whiteboardCanvasId={WHITEBOARD_CANVAS}
        videoCanvasId={VIDEO_CANVAS}
        useMacGesturesTUIO={platform === 'darwin'}
      />
      {/* Covers the canvas: a second press on the camera would leave a dot in the picture. */}
      {isPictured && <div className="Background PictureCover">{isPictureComing && <TakingPicture />}</div>}
      <AnnotateControls />
      <AnnotateConfirm />
      <AnnotateScreenshotModal />
      <StartFailure platform={platform} />
    </div>
  );
}

/** Confirms the press on the camera. Disappears just before the picture is taken. */
function TakingPicture() {
  const { formatMessage } = useFormatter();
  return (
    <output className="TakingPicture">
      <VisuallyHidden>{formatMessage({ id: 'annotate.modal.screenCapture.title' })}</VisuallyHidden>
      {renderControlIcon('camera')}
      <TavloLoading size={80} />
    </output>
  );
}

/**
 * Shows an error if the engine can't start, and lets the teacher close the layer, so that the screen doesn't stay
 * covered.
 */
function StartFailure({ platform }: { platform: string }) {
  const { formatMessage } = useFormatter();
  const hasFailed = useAnnotateStore((state) => state.hasFailed && state.controls.showControls);
  return (
    <LinkErrorModal
      id="annotate-failure-modal"
      platform={platform}
      show={hasFailed}
      onClose={giveUp}
      title={formatMessage({ id: 'tool.authError.header' })}
      content={formatMessage(
        { id: 'tool.authError.body' },
        {
          app_name: formatMessage({ id: 'tool.annotate' }),
          quilvane_support: formatMessage({ id: 'signin.quilvane_support' }),
        },
      )}
    />
  );
}

/** Sets the title for screen readers. The suite's pages share one document, whose title is the launcher's. */
function useTitle(): void {
  const { formatMessage } = useFormatter();
  const title = formatMessage({ id: 'tool.annotate' });
  useEffect(() => {
    document.title = title;
  }, [title]);
}

/** Lets Escape close the layer when there is no bar with a close button. */
function useEscape(): void {
  useEffect(() => {
    const leave = ({ key }: KeyboardEvent) => {
      if (key !== 'Escape') return;
      const { initializing, controls, dialogs } = annotateStore.getState();
      const waitsForPicture = !controls.showControls && !controls.isControlBarClosed && !dialogs.screenshot;
      if (initializing) giveUp();
      else if (waitsForPicture) cancelCapture();
    };
    window.addEventListener('keydown', leave);
    return () => window.removeEventListener('keydown', leave);
  }, []);
}

/** Closes Annotate when the engine hasn't started. Reloads the page, so that the next opening tries again. */
function giveUp(): void {
  discardAndClose();
  location.reload();
}

function usePlatform(getProcessPlatform: AnnotatePageProps['getProcessPlatform']): string {
  const [platform, setPlatform] = useState('');
  // biome-ignore lint/correctness/useExhaustiveDependencies: it stays the same as long as the page lives
  useEffect(() => {
    getProcessPlatform()?.then(setPlatform, (error) => console.warn('The platform is not known:', error));
  }, []);
  return platform;
}
