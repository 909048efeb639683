import type { Tool } from '#common';
import { useFormatter } from '#i18n/suite';
import { getTool } from './tools/index.ts';

/** Returns a function that gives a tool's name in the page's language, or an empty text if it has none. */
export function useToolName(): (tool: Tool) => string {
  const { formatMessage } = useFormatter();
  return (tool) => {
    const id = getTool(tool)?.labelKey;
    return id ? formatMessage({ id }) : '';
  };
}
