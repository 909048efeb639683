import { LocalizationMessage } from '#common';
import { useFormatter } from '#i18n/suite';
import { widgetLabelKeys } from '../launcher/tools/index.ts';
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
    const wanted = data.length > 0 ? data.map((id) => [id, id] as const) : widgetLabelKeys;
    localizationData(Object.fromEntries(wanted.map(([key, id]) => [key, formatAnyMessage({ id })])));
  });
}
