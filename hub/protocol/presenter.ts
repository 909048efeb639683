/** What the presenter's page and the hub call each other's things. */
export const PRESENTER_CAPABILITY = 'presenter';

/** Types of the frames on the presenter's topic; both carry `patches`. */
export const PresenterMessage = {
  /** Of the widget types and instances. */
  Patches: 'presenter.patches',
  /** Of the hub's info record. */
  InfoPatches: 'presenter.info-patches',
} as const;

/** Local, so that it never leaves the hub. */
export function presenterTopic(channelId: string): string {
  return `local/presenter/${channelId}`;
}
