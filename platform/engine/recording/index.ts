/** Recordings of what happens on a slide: a page that makes and plays none doesn't load it. */
import type { CreateDomains } from '../door/domains.ts';
import { Recording } from './recording.ts';
import { TrackEditor } from './track-editor.ts';
import { Tracks } from './tracks.ts';

export const recordingDomains: CreateDomains = {
  recording: (project, notifications) => new Recording(project, notifications),
  tracks: () => new Tracks(),
  trackEditor: () => new TrackEditor(),
};
