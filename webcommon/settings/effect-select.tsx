import { LaunchButtonSelect } from '#design';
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
  const value = options.find(({ fileName }) => fileName === chosen.fileName) ?? options[0];
  return (
    <LaunchButtonSelect
      {...others}
      options={options}
      value={value}
      customOptionLabel="displayName"
      customOptionValue="fileName"
    />
  );
}
