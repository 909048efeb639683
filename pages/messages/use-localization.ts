import { LocalizationMessage } from '#common';
import { useFormatter } from '#i18n/suite';
import { widgetLabelKeys } from '../launcher/tools/index.ts';
import { useDeskhostMessages } from './deskhost-message.ts';

/** Sends the main process the texts that it requests, because it has no catalogs. */
export function useLocalization({
  localizationData,
}: {
  localizationData: (texts: Readonly<Record<string, string>>) => void;
}): void {
  const { formatAnyMessage } = useFormatter();
  useDeskhostMessages(({ msg, data }) => {
    if (msg !== LocalizationMessage.REQUEST) return;
    // An empty request is for the widgets' names.
    const wanted = data.length > 0 ? data.map((id) => [id, id] as const) : widgetLabelKeys;
    localizationData(Object.fromEntries(wanted.map(([key, id]) => [key, formatAnyMessage({ id })])));
  });
}
