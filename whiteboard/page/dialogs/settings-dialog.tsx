import { TavloModal, TavloSwitch } from '#design';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { MeasurementSystem, MinimapDisplayMode, MinimapPosition, type SettingsState, UserWorkspace } from '#whiteboard';
import { boardStore, useBoard, useBoardState } from '../board/index.ts';
import { Choices } from '../controls/index.ts';

type SwitchName = {
  [Name in keyof SettingsState]: SettingsState[Name] extends boolean ? Name : never;
}[keyof SettingsState];
type ChoiceName = 'userWorkspace' | 'minimapDisplayMode' | 'minimapPosition' | 'measurementSystem';

interface Group {
  title: WhiteboardMessageId;
  choices?: readonly ChoiceRow[];
  switches?: readonly (readonly [SwitchName, WhiteboardMessageId])[];
}

interface ChoiceRow {
  name: ChoiceName;
  label: WhiteboardMessageId;
  values: readonly (readonly [number, WhiteboardMessageId])[];
}

/** Settings that apply to all boards. */
const groups: readonly Group[] = [
  {
    title: 'settings.view',
    choices: [
      {
        name: 'userWorkspace',
        label: 'settings.workspace',
        values: [
          [UserWorkspace.Normal, 'settings.workspace.normal'],
          [UserWorkspace.Simple, 'settings.workspace.simple'],
          [UserWorkspace.Presentation, 'settings.workspace.presentation'],
        ],
      },
      {
        name: 'minimapDisplayMode',
        label: 'settings.minimap',
        values: [
          [MinimapDisplayMode.Never, 'settings.minimap.never'],
          [MinimapDisplayMode.OnMoveZoom, 'settings.minimap.moving'],
          [MinimapDisplayMode.Always, 'settings.minimap.always'],
        ],
      },
      {
        name: 'minimapPosition',
        label: 'settings.minimap.position',
        values: [
          [MinimapPosition.Left, 'settings.left'],
          [MinimapPosition.Right, 'settings.right'],
        ],
      },
      {
        name: 'measurementSystem',
        label: 'settings.measures',
        values: [
          [MeasurementSystem.Auto, 'settings.measures.auto'],
          [MeasurementSystem.Metric, 'settings.measures.metric'],
          [MeasurementSystem.Imperial, 'settings.measures.imperial'],
        ],
      },
    ],
  },
  {
    title: 'settings.drawing',
    switches: [
      ['useMultitouchDrawing', 'settings.manyHands'],
      ['prefersStylusDrawing', 'settings.stylus'],
      ['disablePressure', 'settings.noPressure'],
    ],
  },
  {
    title: 'settings.objects',
    switches: [
      ['useObjectSnapping', 'settings.snapping'],
      ['switchToSelectToolAfterAddingShape', 'settings.selectShape'],
      ['addShadowToNewShapes', 'settings.shapeShadow'],
      ['addShadowToNewImages', 'settings.pictureShadow'],
      ['addShadowToNewDocuments', 'settings.documentShadow'],
      ['addShadowToNewVideos', 'settings.videoShadow'],
      ['addSnapRotationToNewImages', 'settings.pictureTurns'],
      ['addSnapRotationToNewDocuments', 'settings.documentTurns'],
      ['addSnapRotationToNewVideos', 'settings.videoTurns'],
      ['addSnapRotationToNewAudio', 'settings.audioTurns'],
      ['highlightPDFLinks', 'settings.links'],
    ],
  },
];

export function SettingsDialog() {
  const { formatMessage } = useFormatter();
  const isOpen = useBoardState((state) => state.hasSettingsOpen);
  if (!isOpen) return null;
  const onClose = () => boardStore.setState({ hasSettingsOpen: false });
  return (
    <TavloModal open type="informational" title={formatMessage({ id: 'menu.settings' })} onClose={onClose}>
      {groups.map((group) => (
        <SettingsGroup key={group.title} {...group} />
      ))}
    </TavloModal>
  );
}

function SettingsGroup({ title, choices = [], switches = [] }: Group) {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ settings }) => settings);
  return (
    <section className="SettingsGroup">
      <h3>{formatMessage({ id: title })}</h3>
      {choices.map(({ name, label, values }) => (
        <div key={name} className="SettingsRow">
          <span>{formatMessage({ id: label })}</span>
          <Choices
            className="worded"
            label={formatMessage({ id: label })}
            value={state[name]}
            choices={values.map(([value, id]) => ({
              value,
              label: formatMessage({ id }),
              picture: formatMessage({ id }),
            }))}
            onChoose={(value) => board.set((settings) => (settings[setterOf(name)] as (value: number) => void)(value))}
          />
        </div>
      ))}
      {switches.map(([name, id]) => (
        <TavloSwitch
          key={name}
          label={formatMessage({ id })}
          checked={state[name]}
          onChange={(_, isOn) => board.set((settings) => (settings[setterOf(name)] as (isOn: boolean) => void)(isOn))}
        />
      ))}
    </section>
  );
}

function setterOf<Name extends string>(name: Name): `set${Capitalize<Name>}` {
  return `set${name[0]!.toUpperCase()}${name.slice(1)}` as `set${Capitalize<Name>}`;
}
