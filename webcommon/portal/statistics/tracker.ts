/** The part of the product-analytics service that the portal uses. Optional methods may be missing. */
export interface TrackerService {
  initialize(settings: { token: string; appName: string; debug: boolean }): void;
  track(eventName: string, properties: Readonly<Record<string, unknown>>): void;
  identifyUser?(user: { userId: string; organization: string }): void;
  /** Adds a property to all later events. */
  addSuperProperty?(name: string, value: unknown): void;
  removeSuperProperty?(name: string): void;
  updateAppName?(name: string): void;
  optInTracking?(): void;
  optOutTracking?(): void;
  clearUser?(): void;
  /** Identifies the signed-in teacher. Called when the tracker has started. */
  mixpanelIdentify?: () => void;
}

/** Used until an app provides a tracker and the visitor agrees to it. */
export const noTracker: TrackerService = {
  initialize: ({ appName }) =>
    console.warn(
      `You need to provide a Telemetry service before initializing mixpanel. ${appName} is not tracking telemetry.`,
    ),
  track: (eventName) =>
    console.warn(`Your Telemetry service needs a track function. The event ${eventName} was not tracked.`),
  // Otherwise, a later visitor's consent would identify the previous user.
  clearUser: () => {
    noTracker.mixpanelIdentify = undefined;
  },
};
