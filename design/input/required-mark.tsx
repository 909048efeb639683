/** The asterisk after the label of a field that must be filled. The field itself tells readers. */
export function RequiredMark({ className }: { className: string }) {
  return (
    <span aria-hidden className={className}>
      {'\u00a0*'}
    </span>
  );
}
