import { LaunchButtonSelect } from '#design';
import { type CatalogFamily, useFormatterOf } from '#i18n';
import type { EffectChoice } from './effect-choice.ts';

interface Props {
  id: string;
  title: string;
  options: readonly EffectChoice[];
  chosen: EffectChoice;
  onChange: (choice: EffectChoice) => void;
}

/**
 * A select for an effect. It shows the name in the current language, which may differ from that of the stored choice.
 */
export function EffectSelect({ chosen, options, ...others }: Props) {
  const { locale } = useFormatterOf<CatalogFamily>();
  const value = options.find(({ fileName }) => fileName === chosen.fileName) ?? options[0];
  return (
    <LaunchButtonSelect
      {...others}
      // The select would keep the name in the previous language.
      key={locale}
      options={options}
      value={value}
      customOptionLabel="displayName"
      customOptionValue="fileName"
    />
  );
}
