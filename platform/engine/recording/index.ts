/** Recordings of slides. Loaded only by pages that record or play them. */
import type { CreateDomains, Domains } from '../api/domains.ts';
import type { Notifications } from '../api/notifications.ts';
import type { Project } from '../project.ts';
import { Recording } from './recording.ts';
import { TrackEditor } from './track-editor.ts';
import { Tracks } from './tracks.ts';
import { Waveforms } from './waveforms.ts';

type RecordingDomains = Pick<Domains, 'recording' | 'tracks' | 'trackEditor'>;

const made = new WeakMap<Project, RecordingDomains>();

/** The three depend on each other, so all are created when a project first needs one of them. */
function domainsOf(project: Project, notifications: Notifications): RecordingDomains {
  const known = made.get(project);
  if (known) return known;
  const recording = new Recording(project, notifications);
  const waveforms = new Waveforms(project.files);
  const tracks = new Tracks(project, notifications, waveforms);
  const trackEditor = new TrackEditor(project, notifications, { tracks, playhead: recording, waveforms });
  const domains = { recording, tracks, trackEditor };
  made.set(project, domains);
  return domains;
}

export const recordingDomains: CreateDomains = {
  recording: (...project) => domainsOf(...project).recording,
  tracks: (...project) => domainsOf(...project).tracks,
  trackEditor: (...project) => domainsOf(...project).trackEditor,
};
