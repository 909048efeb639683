import type { ReactNode } from 'react';
import { classes, TavloTypography } from '../../index.ts';

/** A row of states with a caption. `dark` is for components on a dark background. */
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
