import type { ReactNode } from 'react';

/** Between the parts, as `faces.css` has it. */
const GAP = 0.09;

interface Props {
  /** Widths of the parts for a height of 1. */
  widths: readonly number[];
  children: ReactNode;
  id?: string;
}

/** A row of glyphs that is as large as its face allows. */
export function Readout({ widths, children, id }: Props) {
  const units = widths.reduce((sum, width) => sum + width, GAP * (widths.length - 1));
  return (
    <div id={id} className="readout" style={{ '--units': units }}>
      {children}
    </div>
  );
}
