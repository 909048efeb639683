/*
 * Renders the heading of a dialog with an optional icon and close button. The type selects icon,
 * colours and spoken label from MODAL_TYPES, and the caller can swap the icon's class. The close
 * button is a sibling of the heading, not a child, so it doesn't become part of the heading's
 * text; Bar positions it over the space that the heading leaves free.
 */
import styled from '@emotion/styled';
import DialogTitle from '@mui/material/DialogTitle';
import { type ReactNode, useEffect, useRef } from 'react';
import { type TavloMessage, useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { TavloInteractiveIcon } from '../button/interactive-icon.tsx';
import { QUILVANE_BLUE, QUILVANE_NEUTRAL_WHITE, QUILVANE_TEXT } from '../tokens/colors.ts';
import { MODAL_TYPES, type ModalType } from './modal-types.ts';

export interface TavloModalTitleProps {
  title?: ReactNode;
  type?: ModalType;
  className?: string;
  /**
   * Also decides the hasCloseBtn class, which reserves the space for the button.
   */
  closeable?: boolean;
  onClose?: () => void;
  /** Class name in the icon font that replaces the icon of the type. */
  prefixIconName?: string;
}

/** The title bar of a dialog. Its close button gets the focus when the dialog opens. */
export function TavloModalTitle({
  title,
  type = 'transactional',
  className,
  closeable = true,
  onClose,
  prefixIconName,
}: TavloModalTitleProps) {
  const { formatMessage } = useFormatter();
  const closeButton = useRef<HTMLButtonElement>(null);
  // Does nothing if there is no close button. A footer that sets its own initial focus does so
  // after this and wins.
  useEffect(() => closeButton.current?.focus(), []);
  // The fallback covers a type that isn't in the table at run time, for example from untyped
  // callers.
  const { glyph, titleColor } = MODAL_TYPES[type] ?? MODAL_TYPES.transactional;
  // Replaces the shape alone: a warning with another icon name keeps its plum colour and is still
  // read as "warning".
  const glyphName = prefixIconName ?? glyph?.className;
  return (
    <Bar
      className={classes(
        'TavloModalTitle-root',
        `TavloModalTitle-${type}-header`,
        closeable && 'TavloModalTitle-hasCloseBtn',
      )}
    >
      <DialogTitle
        // Without a title it isn't a heading.
        component={type === 'feedback' ? 'div' : 'h2'}
        className={classes(`TavloModalTitle-${type}`, className)}
        data-testid="tavlo-modal-title"
        style={{ color: titleColor }}
      >
        {glyphName && (
          <i
            role="img"
            aria-label={glyph && formatMessage(SPOKEN[glyph.spoken])}
            className={`TavloModalTitle-icon ${glyphName}`}
            style={{ color: glyph?.color }}
          />
        )}
        {type !== 'feedback' && <span className="TavloModalTitle-title">{title}</span>}
      </DialogTitle>
      {closeable && (
        <TavloInteractiveIcon
          ref={closeButton}
          iconName="icon-close"
          iconColor="text"
          hoverColor="grey"
          className="TavloModalTitle-close"
          onClick={() => onClose?.()}
        />
      )}
    </Bar>
  );
}

/**
 * The keys have to cover the values of glyph.spoken in MODAL_TYPES. Using satisfies keeps them
 * exact, so a missing one is a type error at the lookup.
 */
const SPOKEN = {
  alert: { id: 'tavlo.statusIcon.alert', defaultMessage: 'alert' },
  warn: { id: 'tavlo.statusIcon.warn', defaultMessage: 'warning' },
} satisfies Record<string, TavloMessage>;

/**
 * The heading's right padding keeps long titles clear of the close button: 24 offset + 40 width +
 * 1 = 65, and in full screen 16 + 40 + 1 = 57. If an offset or the width changes, adjust the
 * padding as well. Full screen needs its own rule for hasCloseBtn, since its general padding of 24
 * comes later and would otherwise replace the 65.
 */
const Bar = styled.div({
  position: 'relative',
  // Without a title the bar is low, and its close button overlaps the content.
  zIndex: 1,
  flex: 'none',
  backgroundColor: QUILVANE_NEUTRAL_WHITE,
  borderRadius: '8px 8px 0 0',
  '& .TavloModalTitle-icon': { flex: 'none', marginRight: 16, fontSize: 40 },
  '& .TavloModalTitle-title': { minWidth: 0 },
  '&.TavloModalTitle-hasCloseBtn > .MuiDialogTitle-root': { paddingRight: 65 },
  '& > .TavloModalTitle-close.MuiIconButton-root': {
    position: 'absolute',
    top: 24,
    right: 24,
    width: 40,
    height: 40,
    color: QUILVANE_TEXT,
    '&.Mui-focusVisible': { border: `2px solid ${QUILVANE_BLUE}` },
    '&::before': { top: -1, left: -1 },
  },
  '&.TavloModalTitle-feedback-header > .TavloModalTitle-close.MuiIconButton-root': { right: 20 },
  '.MuiDialog-paperFullScreen > &': {
    borderRadius: 0,
    '& > .MuiDialogTitle-root': { paddingLeft: 24, paddingRight: 24 },
    '&.TavloModalTitle-hasCloseBtn > .MuiDialogTitle-root': { paddingRight: 57 },
    '& > .TavloModalTitle-close.MuiIconButton-root': { right: 16 },
    '&.TavloModalTitle-feedback-header.TavloModalTitle-hasCloseBtn': { boxSizing: 'border-box', height: 82 },
  },
});
