import type { HTMLAttributes } from 'react';
import { classes } from '#design';

/** Tools that stand together on the bar. */
export function ToolContainer({ className, ...attributes }: HTMLAttributes<HTMLDivElement>) {
  return <div {...attributes} className={classes('ToolContainer', className)} />;
}
