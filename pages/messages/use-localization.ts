import { LocalizationMessage } from '#common';
import { useFormatter } from '#i18n/suite';
import { widgetTools } from '../widget-tools.ts';
import { useDeskhostMessages } from './deskhost-message.ts';

/** Gives the main process, which has no catalogs, the texts that it asks for. */
export function useLocalization({
  localizationData,
}: {
  localizationData: (texts: Readonly<Record<string, string>>) => void;
}): void {
  const { formatAnyMessage } = useFormatter();
  useDeskhostMessages(({ msg, data }) => {
    if (msg !== LocalizationMessage.REQUEST) return;
    // An empty request asks for the widgets' names.
    const wanted =
      data.length > 0
        ? data.map((id) => [id, id] as const)
        : widgetTools.map(({ type, labelKey }) => [type, labelKey] as const);
    localizationData(Object.fromEntries(wanted.map(([key, id]) => [key, formatAnyMessage({ id })])));
  });
}
