import type { Direction } from '#i18n';
import { useFormatter } from '#i18n/widgets/spotlight';
import { Choices } from '#widgets/overlay';
import { type SpotlightSettings, spotlightShapeChoices } from '../settings/spotlight-settings.ts';

interface Props {
  settings: SpotlightSettings;
  direction: Direction;
  onChange: (patch: Partial<SpotlightSettings>) => void;
  /** An arrow key leads out of the row; answers whether it has led anywhere. */
  onNavigateUp: () => boolean;
}

/** The shape of the spot. */
export function SpotlightShapeSettings({ settings, direction, onChange, onNavigateUp }: Props) {
  const { formatMessage } = useFormatter();
  return (
    <div className="spotlight-shape-settings">
      <Choices
        name="shape"
        kind="radio"
        legend={formatMessage({ id: 'spotlight.settings.tab.shape' })}
        choices={spotlightShapeChoices.map(({ id, label }) => ({
          id,
          label: formatMessage({ id: `spotlight.settings.shape.${label}` }),
          picture: <img className="spotlight-shape-preview" src={`./shapes/${id}.svg`} alt="" aria-hidden />,
        }))}
        current={settings.shape}
        columns={spotlightShapeChoices.length}
        selected={(label) => formatMessage({ id: 'spotlight.settings.selectedChoice' }, { label })}
        direction={direction}
        onChoose={(shape) => onChange({ shape })}
        // Below there is nothing but what the dialog itself finds.
        onNavigateOut={(side) => side === 'before' && onNavigateUp()}
      />
    </div>
  );
}
