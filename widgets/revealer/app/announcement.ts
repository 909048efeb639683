import type { FormatterOf } from '#i18n';
import type { revealerMessages } from '#i18n/widgets/revealer';
import type { RevealDirection } from '../cover/reveal-direction.ts';
import { coveredShare, type RevealerRemoteState } from '../cover/revealer-remote-state.ts';

/** The side where the screen is uncovered, which is opposite to the cover's anchor. */
const revealedFrom: Readonly<Record<RevealDirection, 'top' | 'right' | 'bottom' | 'left'>> = {
  'bottom-to-top': 'top',
  'left-to-right': 'right',
  'top-to-bottom': 'bottom',
  'right-to-left': 'left',
};

/** Announces how much is uncovered. The amount is rounded, so that it is easy to follow. */
export function stateAnnouncementText(
  state: RevealerRemoteState,
  { formatMessage }: FormatterOf<typeof revealerMessages>,
): string {
  const side = revealedFrom[state.direction];
  return formatMessage(
    { id: 'revealer.a11y.stateAnnouncement' },
    {
      direction: formatMessage({ id: `revealer.a11y.direction.${side}` }),
      percentage: Math.round(((1 - coveredShare(state)) * 100) / 5) * 5,
    },
  );
}
