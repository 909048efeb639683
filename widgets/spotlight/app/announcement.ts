import type { FormatterOf } from '#i18n';
import type { spotlightMessages } from '#i18n/widgets/spotlight';
import { halfSize } from '../aperture/aperture.ts';
import type { SpotlightRemoteState } from '../aperture/spotlight-remote-state.ts';
import { spotlightShapeChoices } from '../settings/spotlight-settings.ts';

type SpotlightFormatter = FormatterOf<typeof spotlightMessages>;

/** Announces the position, shape and size of the spot, and which edges of the screen it touches. */
export function spotlightAnnouncementText(state: SpotlightRemoteState, formatter: SpotlightFormatter): string {
  const { formatMessage } = formatter;
  const touching = spotlightEdgeText(state, formatter);
  const values = { position: spotlightPositionText(state, formatter), edge: touching && ` ${touching}` };
  if (state.shape === 'circle') {
    const diameter = Math.round(2 * state.radius);
    return formatMessage({ id: 'spotlight.a11y.circleAnnouncement' }, { ...values, diameter });
  }
  const label = spotlightShapeChoices.find(({ id }) => id === state.shape)!.label;
  return formatMessage(
    { id: 'spotlight.a11y.shapeAnnouncement' },
    {
      ...values,
      shape: formatMessage({ id: `spotlight.settings.shape.${label}` }),
      width: Math.round(state.width),
      height: Math.round(state.height),
    },
  );
}

const places = [
  ['topLeft', 'topCenter', 'topRight'],
  ['middleLeft', 'center', 'middleRight'],
  ['bottomLeft', 'bottomCenter', 'bottomRight'],
] as const;

/** Names the part of the screen that contains the centre, of three by three. */
export function spotlightPositionText(state: SpotlightRemoteState, { formatMessage }: SpotlightFormatter): string {
  const place = places[thirdOf(state.y, state.canvasHeight)][thirdOf(state.x, state.canvasWidth)];
  return formatMessage({ id: `spotlight.a11y.position.${place}` });
}

/** Returns an empty text if the spot touches no edge. */
export function spotlightEdgeText(
  state: SpotlightRemoteState,
  { formatMessage, formatList }: SpotlightFormatter,
): string {
  const { x, y, canvasWidth, canvasHeight } = state;
  const half = halfSize(state, state.shape);
  const edges = (
    [
      ['top', y - half.height <= 1],
      ['right', x + half.width >= canvasWidth - 1],
      ['bottom', y + half.height >= canvasHeight - 1],
      ['left', x - half.width <= 1],
    ] as const
  ).filter(([, isTouched]) => isTouched);
  if (edges.length === 0) return '';
  const names = edges.map(([edge]) => formatMessage({ id: `spotlight.a11y.edge.${edge}` }));
  return formatMessage({ id: 'spotlight.a11y.edgeAnnouncement' }, { edges: formatList(names) });
}

function thirdOf(place: number, length: number): 0 | 1 | 2 {
  if (place < length / 3) return 0;
  return place > (2 * length) / 3 ? 2 : 1;
}
