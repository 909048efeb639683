import type { EquationEditor } from '../equations/equation-editor.ts';
import type { Multimedia } from '../media/multimedia.ts';
import type { Project } from '../project.ts';
import type { Recording } from '../recording/recording.ts';
import type { TrackEditor } from '../recording/track-editor.ts';
import type { Tracks } from '../recording/tracks.ts';
import type { Notifications } from './notifications.ts';

/** Parts of the API that only some pages need. */
export interface Domains {
  readonly multimedia: Multimedia;
  readonly equationEditor: EquationEditor;
  readonly recording: Recording;
  readonly tracks: Tracks;
  readonly trackEditor: TrackEditor;
}

/** Creates each domain for a new project. A page registers those that it uses, and loads no others. */
export type CreateDomains = {
  readonly [Name in keyof Domains]?: (project: Project, notifications: Notifications) => Domains[Name];
};
