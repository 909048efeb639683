import type { ReactNode } from 'react';
import { classes, TavloTypography } from '../../index.ts';

/** One line of states under a caption; `dark` for those that are made for a dark ground. */
export function Row({ caption, dark, children }: { caption: string; dark?: boolean; children: ReactNode }) {
  return (
    <div className="gallery-row">
      <TavloTypography variant="small" className="gallery-caption">
        {caption}
      </TavloTypography>
      <div className={classes('gallery-states', dark && 'gallery-dark')}>{children}</div>
    </div>
  );
}
