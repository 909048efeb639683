/*
 * Shows an area that takes a file by drop or through a visually hidden file input, with one of
 * four views. Both ways lead to the same checks, and a file that passes is handed to the parent by
 * onChange. The parent then reports progress by props, and these choose the next view. The
 * component itself keeps only the file name, the drag highlight and the error for dropping several
 * files.
 */
import styled from '@emotion/styled';
import { type DragEvent, type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react';
import { useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { sameList } from '../base/own-copy.ts';
import { VisuallyHidden } from '../base/visually-hidden.tsx';
import { TavloInteractiveIcon } from '../button/interactive-icon.tsx';
import { TavloLink } from '../link/link.tsx';
import { TavloLoading } from '../loading/loading.tsx';
import { TavloStatusIcon } from '../message/status-icon.tsx';
import {
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_NEUTRAL_GREY_50,
  QUILVANE_NEUTRAL_GREY_PLUM_DARK,
  QUILVANE_PURPLE_PLUM,
} from '../tokens/colors.ts';
import { QUILVANE_TYPOGRAPHY_BODY, QUILVANE_TYPOGRAPHY_SUBTITLE_02 } from '../tokens/type-scale.ts';
import { isAcceptedFile } from './accepted-file.ts';

type Status = 'init' | 'processing' | 'success' | 'error';

/** What the parent can call. */
export interface TavloUploadHandle {
  /**
   * Empties the picker and calls onChange with null. The view changes only when the parent then
   * changes its props.
   */
  clear(): void;
  /** Opens the file picker. */
  click(): void;
  /**
   * Focuses the hidden file input, which the Tab key skips.
   */
  focus(): void;
}

export interface TavloUploadProps {
  ref?: Ref<TavloUploadHandle>;
  /** Called when a file is chosen, and with null when it is removed. */
  onChange?: (file: File | null, source?: 'drag' | 'browse') => void;
  /** File extensions and MIME types without spaces between them, such as ".csv,text/csv,image/*". */
  accept?: string;
  /** An additional check after `accept`. */
  isFileValid?: (file: File) => boolean;
  /**
   * Called when `accept` refuses a file, but not when isFileValid does.
   */
  onTypeError?: (file: File) => void;
  uploading?: boolean;
  uploadSuccess?: boolean;
  /**
   * Any object here shows the error view unless an upload is running, even one without title and
   * content.
   */
  errorMessage?: { title?: ReactNode; content?: ReactNode };
  /**
   * Concerns dropped files only. If true, the first of several is offered and the others are
   * ignored.
   */
  allowMultipleFiles?: boolean;
  onMultipleFilesError?: () => void;
  /** Replace the "browse or drag" line, everything before an upload, and everything after a successful one. */
  uploadDescription?: ReactNode;
  initDisplay?: ReactNode;
  successDisplay?: ReactNode;
  /** File name to show after a successful upload, until the user chooses a file here. */
  customFileName?: string;
  deleteLabel?: string;
  disabled?: boolean;
}

/** A drop area for one file. The parent reads or sends the file and reports the progress by props. */
export function TavloUpload({
  ref,
  onChange,
  accept = '',
  isFileValid = () => true,
  onTypeError,
  uploading,
  uploadSuccess,
  errorMessage,
  allowMultipleFiles = true,
  onMultipleFilesError,
  uploadDescription,
  initDisplay,
  successDisplay,
  customFileName = '',
  deleteLabel,
  disabled = false,
}: TavloUploadProps) {
  const { formatMessage } = useFormatter();
  const picker = useRef<HTMLInputElement>(null);
  // Name of the last file that passed the checks. In the success view it comes before
  // customFileName.
  const [fileName, setFileName] = useState('');
  const [draggedOver, setDraggedOver] = useState(false);

  // Dropping several files shows an error until the parent changes one of these props.
  const told = [uploading, errorMessage, uploadSuccess];
  const [lastTold, setLastTold] = useState(told);
  const [tooMany, setTooMany] = useState(false);
  // The array is new in each render, so its contents are compared. Setting state while rendering
  // makes React render again at once, so the outdated error isn't shown first, and storing the new
  // values ends the repetition.
  if (!sameList(told, lastTold)) {
    setLastTold(told);
    setTooMany(false);
  }
  // The error for several files comes before whatever the props say.
  const status = tooMany ? 'error' : statusOf(uploading, errorMessage, uploadSuccess);
  // While a file is processed and after a success, a single dropped file is ignored. It has to be
  // removed before another can be dropped.
  const takesFiles = status === 'init' || status === 'error';

  // The file is undefined when the drop holds none, such as dragged text. A file refused by either
  // check leaves the shown name as it was.
  function offer(file: File | undefined, source: 'drag' | 'browse') {
    if (!file) return;
    if (!isAcceptedFile(accept, file)) return onTypeError?.(file);
    // Refuses without any message, so the parent has to explain the reason from within its own
    // check.
    if (!isFileValid(file)) return;
    onChange?.(file, source);
    setFileName(file.name);
    // The File object stays readable after the input is emptied, so the parent can still send it
    // later.
    if (onChange) emptyPicker();
  }

  /** Otherwise the browser doesn't fire a change event when the same file is chosen again. */
  function emptyPicker() {
    // An empty string is the only value that a script may set on a file input.
    if (picker.current) picker.current.value = '';
  }

  // Shared by the remove icon and the parent's handle. The status isn't touched here: the parent
  // has to withdraw uploadSuccess on null, or the success view stays.
  function clear() {
    emptyPicker();
    onChange?.(null);
  }

  function dropped(event: DragEvent) {
    // Keeps the browser from opening the dropped file in place of the page.
    event.preventDefault();
    // No dragleave event follows a drop, so the highlight has to be removed here too.
    setDraggedOver(false);
    const { files } = event.dataTransfer;
    // With three files and allowMultipleFiles false, none is offered and the error appears. With
    // true, the first of the three goes through the checks.
    if (files.length > 1 && !allowMultipleFiles) {
      setTooMany(true);
      onMultipleFilesError?.();
    } else if (takesFiles) {
      offer(files[0], 'drag');
    }
  }

  // There is no dependency list, so the handle is renewed after each render and clear calls the
  // current onChange.
  useImperativeHandle(ref, () => ({
    clear,
    // Browsers open the picker only shortly after a user action, so the parent should call this
    // from an event handler.
    click: () => picker.current?.click(),
    focus: () => picker.current?.focus(),
  }));

  const browse = formatMessage({ id: 'tavlo.upload.browse', defaultMessage: 'Browse' });
  // Functions, so that only the view for the current status is built.
  const views: Record<Status, () => ReactNode> = {
    init: () =>
      initDisplay ?? (
        <>
          <i className="icon-import-cloud-fill" />
          <div>
            {uploadDescription ??
              formatMessage(
                { id: 'tavlo.upload.browseOrDrag', defaultMessage: '{browse} or drag file here' },
                {
                  browse: (
                    <TavloLink key="browse" component="button" onClick={() => picker.current?.click()}>
                      {browse}
                    </TavloLink>
                  ),
                },
              )}
          </div>
        </>
      ),
    processing: () => (
      <>
        <TavloLoading size="medium" />
        <div>{formatMessage({ id: 'tavlo.upload.processing', defaultMessage: 'processing ...' })}</div>
      </>
    ),
    success: () =>
      successDisplay ?? (
        <>
          <TavloStatusIcon type="success" size="large" />
          <div className="TavloUpload-file">
            <span>{fileName || customFileName}</span>
            <TavloInteractiveIcon
              iconName="icon-delete"
              label={deleteLabel ?? formatMessage({ id: 'tavlo.upload.eA.delete', defaultMessage: 'remove file' })}
              disabled={disabled}
              onClick={clear}
            />
          </div>
        </>
      ),
    error: () => (
      <>
        <TavloStatusIcon
          type="error"
          variant="filled"
          size="large"
          iconName="icon-import-cloud-error-fill"
          aria-label={formatMessage({ id: 'tavlo.statusIcon.error', defaultMessage: 'error' })}
        />
        <div className="TavloUpload-error">
          <div className="error-title">{errorMessage?.title}</div>
          <div className="error-content">{errorMessage?.content}</div>
        </div>
      </>
    ),
  };
  // Such a display brings its own spacing: the class set from this removes the padding of the
  // area.
  const hasOwnDisplay = (status === 'init' && initDisplay) || (status === 'success' && successDisplay);

  return (
    <Area
      className={classes(
        'TavloUpload',
        `TavloUpload-${status}`,
        draggedOver && 'TavloUpload-active',
        Boolean(hasOwnDisplay) && 'TavloUpload-customDisplay',
        disabled && 'TavloUpload-disabled',
      )}
      onDragOver={(event) => {
        // A browser allows a drop only where dragover is cancelled. This is done in every status,
        // so that an ignored file still reaches the drop handler and isn't opened by the browser.
        event.preventDefault();
        if (takesFiles) setDraggedOver(true);
      }}
      onDragLeave={() => setDraggedOver(false)}
      onDrop={dropped}
    >
      <div className={`TavloUpload-content TavloUpload-content-${status}`}>
        <VisuallyHidden>
          <input
            ref={picker}
            type="file"
            accept={accept || undefined}
            aria-label={browse}
            tabIndex={-1}
            onChange={(event) => offer(event.target.files?.[0], 'browse')}
          />
        </VisuallyHidden>
        {views[status]()}
      </div>
    </Area>
  );
}

/**
 * The order matters when several props are set. With uploading true and an error left from the
 * last attempt, the result is "processing"; an error in turn hides an earlier success.
 */
function statusOf(uploading: unknown, errorMessage: unknown, uploadSuccess: unknown): Status {
  if (uploading) return 'processing';
  if (errorMessage) return 'error';
  return uploadSuccess ? 'success' : 'init';
}

/** A dashed border as an image. Half of the 2 px stroke is outside, so 1 px is visible. */
function dashes(color: string): string {
  // The percentages let the rectangle follow the size of the area. Encoding is needed because a
  // "#" in a color would otherwise end the image data, and a double quote would end the url.
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="100%" height="100%"><rect width="100%" height="100%" fill="none" stroke="${color}" stroke-width="2" stroke-dasharray="8,4"/></svg>`;
  return `url("data:image/svg+xml,${encodeURIComponent(drawing)}")`;
}

/**
 * The selectors depend on the class names set in TavloUpload, so both have to be changed together.
 */
const Area = styled.div({
  ...QUILVANE_TYPOGRAPHY_SUBTITLE_02,
  boxSizing: 'border-box',
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  height: '100%',
  padding: 24,
  textAlign: 'center',
  touchAction: 'manipulation',
  backgroundImage: dashes(QUILVANE_PURPLE_PLUM),
  '&.TavloUpload-customDisplay': { padding: 0 },
  '&.TavloUpload-active': { backgroundColor: QUILVANE_NEUTRAL_GREY_50 },
  '& .TavloUpload-content': {
    display: 'flex',
    flexDirection: 'column',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 14,
    minHeight: 96,
  },
  '& .icon-import-cloud-fill': { fontSize: 72, color: QUILVANE_NEUTRAL_GREY_PLUM_DARK },
  '& .TavloLink': { fontSize: 'inherit', letterSpacing: 'inherit' },
  '& .TavloUpload-content-success': { gap: 8, '& .TavloStatusIcon-icon': { fontSize: 48 } },
  '& .TavloUpload-file': {
    display: 'flex',
    alignItems: 'center',
    gap: 16,
    overflowWrap: 'anywhere',
    '& .TavloInteractiveIcon-root': { flexShrink: 0, margin: '-5px 0' },
  },
  '& .TavloUpload-content-error': {
    flexDirection: 'row',
    textAlign: 'start',
    '& .TavloStatusIcon-icon': { fontSize: 72 },
    '& .error-content': QUILVANE_TYPOGRAPHY_BODY,
  },
  '&.TavloUpload-disabled.TavloUpload-success': {
    backgroundImage: dashes(QUILVANE_NEUTRAL_DARK_GREY),
    color: QUILVANE_NEUTRAL_DARK_GREY,
    '& .TavloStatusIcon-icon': { color: QUILVANE_NEUTRAL_DARK_GREY },
  },
});
