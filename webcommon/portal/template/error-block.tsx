/*
 * Draws a centred error with an optional picture, a heading, a message and one button.
 * `errorTemplate` is a plain function that only creates the element, while the hooks run inside
 * `ErrorBlock`. Callers can therefore call it in a condition, as `TavloTemplateContent` does for
 * its "error" type.
 */
import styled from '@emotion/styled';
import useMediaQuery from '@mui/material/useMediaQuery';
import type { ReactNode } from 'react';
import { classes, TavloButton, useRtl } from '#design';
import { useFormatter } from '#i18n/portal';

export interface ErrorBlockProps {
  error: ReactNode;
  errorMessage?: ReactNode;
  /** Address of an image, or an element. */
  errorImage?: ReactNode;
  /** Shown if there is no `onBack`. */
  errorButton?: ReactNode;
  /**
   * Takes precedence: if it is given, `errorButton` isn't drawn.
   */
  onBack?: () => void;
}

/**
 * The limit is inclusive: a window 415 pixels wide counts as a phone, one of 416 doesn't.
 */
const PHONE = '(max-width:415px)';

/** An error message in the middle of a page, with a button to go back. */
export function errorTemplate(props: ErrorBlockProps) {
  return <ErrorBlock {...props} />;
}

function ErrorBlock({ error, errorMessage, errorImage, errorButton, onBack }: ErrorBlockProps) {
  const { formatMessage } = useFormatter();
  const { transformRTL } = useRtl();
  // With `noSsr` the first render already has the real answer, so a phone doesn't briefly get the
  // large layout.
  const isPhone = useMediaQuery(PHONE, { noSsr: true });
  return (
    <Block className={classes('errorTemplate-root', isPhone && 'errorTemplate-mobile')}>
      {errorImage && (
        <div className="errorTemplate-image">
          {typeof errorImage === 'string' ? <img src={errorImage} alt="" /> : errorImage}
        </div>
      )}
      <h1 className="errorTemplate-header">{error}</h1>
      <div className="errorTemplate-body">{errorMessage}</div>
      {onBack ? (
        <TavloButton startIcon={<i className={transformRTL('icon-arrow-left', 'icon-arrow-right')} />} onClick={onBack}>
          {formatMessage({ id: 'tavlo.button.back' })}
        </TavloButton>
      ) : (
        errorButton
      )}
    </Block>
  );
}

/**
 * The phone rules need the class that `ErrorBlock` sets, as there is no media query here. They
 * halve the heading from 48 to 24.
 */
const Block = styled.div({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  gap: 40,
  textAlign: 'center',
  '& .errorTemplate-image': { minWidth: 300, '& img': { maxWidth: '100%' } },
  '& .errorTemplate-header': {
    maxWidth: 726,
    margin: 0,
    color: '#282036',
    fontSize: 48,
    fontWeight: 300,
    lineHeight: '56px',
  },
  '& .errorTemplate-body': { maxWidth: 684, color: '#49494C', fontSize: 14, lineHeight: '24px' },
  '&.errorTemplate-mobile': {
    '& .errorTemplate-image': { width: 300 },
    '& .errorTemplate-header': { fontSize: 24, fontWeight: 400, lineHeight: '32px' },
  },
});
