/** The product-analytics service, as far as the portal uses it. What it lacks is left out. */
export interface TrackerService {
  initialize(settings: { token: string; appName: string; debug: boolean }): void;
  track(eventName: string, properties: Readonly<Record<string, unknown>>): void;
  identifyUser?(user: { userId: string; organization: string }): void;
  /** Sent with every later event. */
  addSuperProperty?(name: string, value: unknown): void;
  removeSuperProperty?(name: string): void;
  updateAppName?(name: string): void;
  optInTracking?(): void;
  optOutTracking?(): void;
  clearUser?(): void;
  /** Who is signed in, told as soon as the tracker has started. */
  mixpanelIdentify?: () => void;
}

/** Stands until an app brings a tracker and the visitor agrees to it. */
export const noTracker: TrackerService = {
  initialize: ({ appName }) =>
    console.warn(
      `You need to provide a Telemetry service before initializing mixpanel. ${appName} is not tracking telemetry.`,
    ),
  track: (eventName) =>
    console.warn(`Your Telemetry service needs a track function. The event ${eventName} was not tracked.`),
  // Who has left must not be named when a later visitor agrees.
  clearUser: () => {
    noTracker.mixpanelIdentify = undefined;
  },
};
