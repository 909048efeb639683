/*
 * Holds the fixed traits of each dialog type in one table. TavloModal takes the role and
 * onlyCloseable from it, the title bar takes the glyph and the title colour.
 */
import {
  QUILVANE_ALERT,
  QUILVANE_ERROR_OR_DESTRUCT,
  QUILVANE_PURPLE_PLUM,
  QUILVANE_TEXT_HEADER,
} from '../tokens/colors.ts';

export type ModalType =
  'transactional' | 'destructive' | 'warning' | 'announcement' | 'error' | 'informational' | 'feedback';

interface ModalTypeTraits {
  role: 'alertdialog' | 'dialog';
  /**
   * The value of spoken is a key of SPOKEN in the title bar, which holds the translatable text.
   */
  glyph?: { className: string; color: string; spoken: 'alert' | 'warn' };
  titleColor: string;
  /** Has only a close button. While loading, its content is hidden. */
  onlyCloseable?: boolean;
}

/**
 * The Record type demands an entry for each ModalType. With onlyCloseable, TavloModal leaves out
 * the default footer and ignores closeButton: false.
 */
export const MODAL_TYPES: Record<ModalType, ModalTypeTraits> = {
  transactional: { role: 'alertdialog', titleColor: QUILVANE_TEXT_HEADER },
  destructive: {
    role: 'alertdialog',
    glyph: { className: 'icon-error', color: QUILVANE_ERROR_OR_DESTRUCT, spoken: 'alert' },
    titleColor: QUILVANE_ERROR_OR_DESTRUCT,
  },
  warning: {
    role: 'alertdialog',
    glyph: { className: 'icon-notification', color: QUILVANE_PURPLE_PLUM, spoken: 'warn' },
    titleColor: QUILVANE_PURPLE_PLUM,
  },
  announcement: { role: 'dialog', titleColor: QUILVANE_TEXT_HEADER },
  error: {
    role: 'dialog',
    glyph: { className: 'icon-alert', color: QUILVANE_ALERT, spoken: 'alert' },
    titleColor: QUILVANE_TEXT_HEADER,
    onlyCloseable: true,
  },
  informational: { role: 'dialog', titleColor: QUILVANE_TEXT_HEADER, onlyCloseable: true },
  feedback: { role: 'dialog', titleColor: QUILVANE_TEXT_HEADER, onlyCloseable: true },
};
