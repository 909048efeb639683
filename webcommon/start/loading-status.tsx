import { TavloLoading, type TavloLoadingProps, VisuallyHidden } from '#design';
import { useFormatterOf } from '#i18n';
import type { tavloMessages } from '#i18n/design';

/** A loading icon, which screen readers announce. */
export function LoadingStatus({ size }: Pick<TavloLoadingProps, 'size'>) {
  const { formatMessage } = useFormatterOf<typeof tavloMessages>();
  return (
    <div role="status">
      <TavloLoading size={size} aria-hidden />
      <VisuallyHidden>{formatMessage({ id: 'tavlo.button.loading' })}</VisuallyHidden>
    </div>
  );
}
