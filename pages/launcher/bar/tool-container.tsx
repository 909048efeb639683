import type { HTMLAttributes } from 'react';
import { classes } from '#design';

/** A group of tools on the bar. */
export function ToolContainer({ className, ...attributes }: HTMLAttributes<HTMLDivElement>) {
  return <div {...attributes} className={classes('ToolContainer', className)} />;
}
