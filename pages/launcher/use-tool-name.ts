import type { Tool } from '#common';
import { useFormatter } from '#i18n/suite';
import { getToolLabel } from './launcher-tools.ts';

/** Gives a tool's name in the page's language; nothing for one that has none. */
export function useToolName(): (tool: Tool) => string {
  const { formatMessage } = useFormatter();
  return (tool) => {
    const id = getToolLabel(tool);
    return id ? formatMessage({ id }) : '';
  };
}
