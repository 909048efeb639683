import { useState } from 'react';
import { modalContentText as ModalContentText, TavloButton, TavloCheckbox, TavloModal } from '#design';
import { useFormatter } from '#i18n/suite';
import { AnnotateLifecycleEvent, trackAnnotateEvent } from '../annotate-events.ts';
import { captureScreen } from './capture/screen-capture.ts';
import { askNoMore, discardAndClose } from './close-annotate.ts';
import { annotateController, useAnnotateStore } from './store/index.ts';

/** Asks whether to save the ink as a picture before Annotate closes. */
export function AnnotateConfirm() {
  const show = useAnnotateStore(({ dialogs }) => dialogs.showAnnotateConfirm);
  return show && <Question />;
}

function Question() {
  const { formatMessage } = useFormatter();
  const [doNotRemind, setDoNotRemind] = useState(false);
  const close = () => annotateController.dialogs.change({ showAnnotateConfirm: false });
  const cancel = () => {
    trackAnnotateEvent(AnnotateLifecycleEvent.ANNOTATIONS_SAVED_CANCEL);
    close();
  };
  const dontSave = () => {
    if (doNotRemind) askNoMore();
    close();
    discardAndClose();
  };
  const save = () => {
    // Ignores `doNotRemind`: later closings would delete the ink without asking.
    trackAnnotateEvent(AnnotateLifecycleEvent.ANNOTATIONS_SAVED);
    captureScreen('modal');
  };
  const button = 'AnnotateConfirm-modalFooter-button';
  return (
    <TavloModal
      className="AnnotateConfirm"
      title={formatMessage({ id: 'annotate.confirm.title' })}
      open
      onClose={cancel}
      disablePortal
      footerComponent={
        <div className="AnnotateConfirm-modalFooter">
          <TavloCheckbox
            className="AnnotateConfirm-modalFooter-doNotRemind"
            label={formatMessage({ id: 'annotate.confirm.doNotRemind' })}
            onChange={(_, checked) => setDoNotRemind(checked)}
          />
          <div className="AnnotateConfirm-modalFooter-buttons">
            <TavloButton
              className={`${button} ${button}-cancel`}
              level="tertiary"
              drawingStyle="text"
              autoFocus
              onClick={cancel}
            >
              {formatMessage({ id: 'annotate.confirm.button.cancel' })}
            </TavloButton>
            <TavloButton
              className={`${button} ${button}-dontSave`}
              level="secondary"
              drawingStyle="outlined"
              onClick={dontSave}
            >
              {formatMessage({ id: 'annotate.confirm.button.dontSave' })}
            </TavloButton>
            <TavloButton className={`${button} ${button}-save`} onClick={save}>
              {formatMessage({ id: 'annotate.confirm.button.save' })}
            </TavloButton>
          </div>
        </div>
      }
    >
      <ModalContentText>{formatMessage({ id: 'annotate.confirm.content' })}</ModalContentText>
    </TavloModal>
  );
}
