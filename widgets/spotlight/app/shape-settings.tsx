import type { Direction } from '#i18n';
import { useFormatter } from '#i18n/widgets/spotlight';
import { Choices } from '#widgets/overlay';
import { type SpotlightSettings, spotlightShapeChoices } from '../settings/spotlight-settings.ts';

interface Props {
  settings: SpotlightSettings;
  direction: Direction;
  onChange: (patch: Partial<SpotlightSettings>) => void;
  /** Called when an arrow key leaves the row upwards. Returns whether the focus was moved. */
  onNavigateUp: () => boolean;
}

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
        // Below the row, the dialog moves the focus itself.
        onNavigateOut={(side) => side === 'before' && onNavigateUp()}
      />
    </div>
  );
}
