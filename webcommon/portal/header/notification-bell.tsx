/*
 * Draws the bell as a button with a small count badge, or as an empty element of the same style
 * when the count is zero.
 */
import styled from '@emotion/styled';
import { useFormatter } from '#i18n/portal';

interface Props {
  count?: number;
  onClick?: () => void;
}

/** A bell with the number of notifications. Keeps its place when there are none. */
export function NotificationBell({ count = 0, onClick }: Props) {
  const { formatNumber } = useFormatter();
  if (count === 0) return <Bell className="TavloHeader-notification-root" />;
  return (
    <Bell
      as="button"
      type="button"
      className="TavloHeader-notification-root"
      aria-label={formatNumber(count)}
      onClick={onClick}
    >
      <i className="icon-notification-fill" />
      <span className="TavloHeader-notification-count">
        <i className={numberGlyph(count)} />
      </span>
    </Bell>
  );
}

function numberGlyph(count: number): string {
  // The number is a glyph of the icon font, chosen by class name: 7 gives icon-number-7-fill, 99
  // still has its own, and 100 gives the 99plus one. A negative count gets no glyph.
  if (count < 0) return '';
  return count > 99 ? 'icon-number-99plus-fill' : `icon-number-${count}-fill`;
}

/**
 * The automatic margin takes up the free space before the bell, also while it is empty. The
 * pointer cursor applies to the button form alone.
 */
const Bell = styled.div<{ type?: 'button' }>({
  position: 'relative',
  marginInlineStart: 'auto',
  padding: 0,
  border: 0,
  background: 'none',
  color: '#FFFFFF',
  fontSize: 24,
  lineHeight: 1,
  'button&': { cursor: 'pointer' },
  '& .TavloHeader-notification-count': {
    position: 'absolute',
    insetBlockStart: 0,
    insetInlineStart: 0,
    display: 'grid',
    placeItems: 'center',
    width: 10,
    height: 10,
    borderRadius: '50%',
    background: '#FFFFFF',
    color: '#CB2A2A',
    fontSize: 16,
  },
});
