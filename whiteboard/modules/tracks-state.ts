import type { FrameRange } from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf } from './domain-module.ts';
import { type Field, fieldsOf, kept, type StateOf } from './fields.ts';
import { type RateMarker, type Subtrack, toRateMarkers, toSubtracks } from './subtrack.ts';

/** The range of frames that the user has selected. While the selection is being made, only its ends are known. */
export interface EditorSelectedRange {
  startFrame: number;
  endFrame: number;
  range?: FrameRange;
  canDelete?: boolean;
  canSmooth?: boolean;
  canSpeedUp?: boolean;
}

export interface EditorSelectedSubtrack {
  subtrack: Subtrack;
  canDelete: boolean;
  canSplit: boolean;
  canFadeAudioIn: boolean;
  overlapsCurrentFrame: boolean;
}

const editor = fieldsOf((context: ProjectContext) => context.trackEditor);
const tracks = fieldsOf((context: ProjectContext) => context.tracks);

const subtracks = (name: 'canvasSubtracks' | 'audioSubtracks'): Field<ProjectContext, readonly Subtrack[]> => ({
  read: (context) => toSubtracks(context.tracks?.[name], name === 'audioSubtracks'),
  fallback: [],
  initial: [],
});

const rateMarkers: Field<ProjectContext, readonly RateMarker[]> = {
  read: (context) => toRateMarkers(context.tracks?.rateMarkers),
  fallback: [],
  initial: [],
};

export const defaultScale = 0.6;

export const trackFields = {
  canEdit: editor.mirror('canEdit', false),
  needsUpdate: tracks.mirror('needsUpdate', false),
  isCanvasTrackLocked: editor.mirror('isCanvasTrackLocked', false),
  isAudioTrackLocked: editor.mirror('isAudioTrackLocked', false),
  canDeleteToTheEnd: editor.mirror('canDeleteToTheEnd', false),
  canSplitSubtracks: kept(false),
  canFadeInSubtracks: kept(false),
  canvasSubtracks: subtracks('canvasSubtracks'),
  audioSubtracks: subtracks('audioSubtracks'),
  rateMarkers,
  updateEditorTracksOnChange: kept(false),
  editorScale: kept(defaultScale),
  editorFrameLocation: kept(0),
  editorSelectedRange: kept<EditorSelectedRange | undefined>(undefined),
  editorSelectedSubtrack: kept<EditorSelectedSubtrack | undefined>(undefined),
};

export type TracksState = StateOf<typeof trackFields>;
export const defaultTracksState: Readonly<TracksState> = initialStateOf(trackFields);
