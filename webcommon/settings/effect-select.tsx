import { LaunchButtonSelect } from '#design';

/** A sound, an animation or a phrase that a teacher can choose. */
interface Effect {
  fileName: string;
  displayName?: string;
}

interface Props<Choice extends Effect> {
  id: string;
  title: string;
  options: readonly Choice[];
  chosen: Effect;
  onChange: (choice: Choice) => void;
}

/** The stored choice names itself in the language of its day; the select shows today's. */
export function EffectSelect<Choice extends Effect>({ chosen, options, ...others }: Props<Choice>) {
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
