/*
 * Renders two visually hidden status regions that stay mounted while their text comes and goes,
 * driven by the store's `edited` entry and its saved-picture flag.
 */
import { VisuallyHidden } from '#design';
import { useFormatter } from '#i18n/suite';
import { useAnnotateStore } from './store/index.ts';

/** Tells screen readers what was deleted, undone or redone, and that the picture was saved. */
export function AnnotateStatus() {
  const { formatMessage } = useFormatter();
  // A new `edited.id` remounts the span, so two edits with the same wording, such as undoing one
  // drawing twice, still change the status region.
  const edited = useAnnotateStore((state) => state.edited);
  const hasSavedPicture = useAnnotateStore(({ dialogs }) => dialogs.hasSavedPicture);
  return (
    <>
      <VisuallyHidden role="status">
        {edited && (
          <span key={edited.id}>
            {formatMessage(
              { id: `annotate.edited.${edited.change}` },
              { name: formatMessage({ id: 'annotate.drawings' }, { count: edited.objects.length }) },
            )}
          </span>
        )}
      </VisuallyHidden>
      <VisuallyHidden role="status">
        {hasSavedPicture && formatMessage({ id: 'annotate.modal.screenCapture.saved' })}
      </VisuallyHidden>
    </>
  );
}
