import type { ReactNode } from 'react';
import type { TavloFormatter, TavloMessage } from '#i18n/design';
import type { TavloButtonProps } from '../button/button.tsx';
import type { TavloLinkProps } from '../link/link.tsx';
import type { ModalType } from './modal-types.ts';

export interface ModalButton extends TavloButtonProps {
  label?: ReactNode;
  hidden?: boolean;
}

export interface ModalLink extends Omit<TavloLinkProps, 'ref'> {
  label?: ReactNode;
  hidden?: boolean;
  /** Renders a custom element instead of the link. */
  renderCustomComponent?: () => ReactNode;
}

/** Changes to the default buttons of a dialog. */
export interface ModalButtonDefs {
  primary?: ModalButton;
  /** With `loading`, this button shows the loading icon instead of the primary one. */
  secondary?: ModalButton;
  tertiary?: ModalLink;
}

interface Situation {
  type: ModalType;
  buttonDefs: ModalButtonDefs | undefined;
  fullScreen: boolean;
  loading: boolean;
  /** A loading indicator replaces the content, so the buttons show none. */
  indicatorMode: boolean;
  onClose: (() => void) | undefined;
  testId: string;
}

/**
 * The buttons of a dialog. Starts with the defaults and applies the changes for the type, then those of the caller,
 * then those for loading.
 */
export function mergeButtons(situation: Situation, { formatMessage }: Pick<TavloFormatter, 'formatMessage'>) {
  const { type, buttonDefs = {}, fullScreen, onClose, testId } = situation;
  const text = (id: TavloMessage['id'], defaultMessage: string) => formatMessage({ id, defaultMessage });
  const size = fullScreen ? 'large' : 'medium';

  const primary: ModalButton = {
    level: 'primary',
    colorTheme: type === 'destructive' ? 'red' : 'purple',
    label: type === 'destructive' ? text('tavlo.button.destruct', 'Destruct') : text('tavlo.button.save', 'Save'),
    size,
    'data-testid': `${testId}-primary-button`,
    ...buttonDefs.primary,
  };
  const secondary: ModalButton = {
    level: 'secondary',
    colorTheme: type === 'destructive' ? 'grey' : 'purple',
    drawingStyle: 'outlined',
    label:
      type === 'warning' ? text('tavlo.button.leave', 'Leave without saving') : text('tavlo.button.cancel', 'Cancel'),
    size,
    onClick: () => onClose?.(),
    'data-testid': `${testId}-secondary-button`,
    ...buttonDefs.secondary,
  };
  const tertiary: ModalLink | undefined =
    type === 'announcement' || buttonDefs.tertiary
      ? {
          ...(type === 'announcement' && { label: text('tavlo.button.neverShow', 'Never show again') }),
          ...buttonDefs.tertiary,
        }
      : undefined;
  return situation.loading
    ? whileLoading({ primary, secondary, tertiary }, situation)
    : { primary, secondary, tertiary };
}

const RESTING = { loading: false, disabled: true };
const SPINNING = { loading: true, loadingPosition: 'center', disabled: false } as const;

function whileLoading(buttons: ModalButtonDefs, { buttonDefs, indicatorMode }: Situation): ModalButtonDefs {
  const spinning = indicatorMode ? undefined : buttonDefs?.secondary?.loading ? 'secondary' : 'primary';
  return {
    primary: { ...buttons.primary, ...(spinning === 'primary' ? SPINNING : RESTING) },
    secondary: { ...buttons.secondary, ...(spinning === 'secondary' ? SPINNING : RESTING) },
    tertiary: buttons.tertiary && { ...buttons.tertiary, disabled: true },
  };
}

/** The button of the footer that gets the focus when the dialog opens. */
export function firstFocus({ primary, secondary, tertiary }: ModalButtonDefs): keyof ModalButtonDefs | undefined {
  if (tertiary && !tertiary.hidden) return isLink(tertiary) ? 'tertiary' : undefined;
  if (secondary && !secondary.hidden) return 'secondary';
  if (primary && !primary.hidden) return 'primary';
  return undefined;
}

/** Whether the tertiary action is a link of this library. */
export function isLink(tertiary: ModalLink | undefined): tertiary is ModalLink {
  return Boolean(tertiary?.label) && !tertiary?.hidden && !tertiary?.renderCustomComponent;
}
