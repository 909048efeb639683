import type { TelemetryParams } from '#common';
import { telemetry } from './telemetry.ts';

/** Usage events of opening, saving and closing Annotate. */
export const AnnotateLifecycleEvent = {
  ANNOTATIONS_SAVED: 'Annotations Saved',
  ANNOTATIONS_SAVED_CANCEL: 'Annotations Saved Cancel',
  CLOSE_ANNOTATE: 'Close Annotate',
  OPEN_ANNOTATE: 'Open Annotate',
} as const;
export type AnnotateLifecycleEvent = (typeof AnnotateLifecycleEvent)[keyof typeof AnnotateLifecycleEvent];

export function trackAnnotateEvent(event: AnnotateLifecycleEvent, properties: TelemetryParams = {}): void {
  telemetry.track(event, { ...properties, 'App Name': 'Annotate' });
}
