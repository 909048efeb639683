import type { Tool } from '#common';
import { useFormatter } from '#i18n/suite';
import { getTool } from './tools/index.ts';

/** Gives a tool's name in the page's language; nothing for one that has none. */
export function useToolName(): (tool: Tool) => string {
  const { formatMessage } = useFormatter();
  return (tool) => {
    const id = getTool(tool)?.labelKey;
    return id ? formatMessage({ id }) : '';
  };
}
