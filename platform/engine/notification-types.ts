import type { ValueOf } from '#common';

/** What a notification is about. Its `type` is a number of the domain's own list below. */
export const NotificationDomain = {
  Generic: 0,
  Actions: 1,
  Collaboration: 2,
  Editor: 5,
  Following: 6,
  Keyboard: 8,
  Metadata: 9,
  Multimedia: 10,
  Recording: 11,
  Renderer: 12,
  Slides: 13,
  Text: 14,
  Tools: 15,
  ToolsConfiguration: 16,
  Tracks: 17,
  VoiceChat: 18,
  Zoom: 19,
} as const;
export type NotificationDomain = ValueOf<typeof NotificationDomain>;

export const ActionsNotification = { DidChangeIsEnabled: 0, DidChangeCurrentValue: 1, DidPerform: 3 } as const;

export const CollaborationNotification = {
  DidChangeIsOn: 0,
  DidChangeIsReconnecting: 1,
  DidChangeIsSuspended: 2,
  DidChangePermission: 3,
  DidChangeIsUploading: 4,
  DidChangeLimits: 5,
  DidChangeClients: 6,
  DidReceiveHostPermissionRequest: 7,
  DidReceiveSessionNotification: 8,
} as const;

export const EditorNotification = {
  DidChangeSuspended: 0,
  DidChangeReadonly: 1,
  DidChangeCanUndoRedo: 2,
  DidChangeModeOrSelectionState: 3,
  DidRestoreModeAndSelectionStateAfterSuspend: 4,
  DidChangeSelectionBoundingRect: 5,
  DidChangeSelectionRenderingDisabled: 6,
  DidChangeIsSelectionMoving: 7,
  DidChangeIsSelectionResizing: 8,
  DidChangeIsCameraFollowingZoom: 9,
  DidChangeTool: 10,
  ActivatePlaceholder: 11,
  SelectBackground: 12,
  OpenLink: 13,
  SetLink: 14,
  EditDragACopy: 15,
  DidAttemptToTransformLockedObjects: 16,
  DidUndo: 17,
  DidRedo: 18,
  SetDrawingInstrumentAngle: 19,
  OpenCompassSettings: 20,
  OpenProtractorSettings: 21,
  DidChangeIsSplitScreenDrawActive: 22,
  DidRequestWebObjectActivation: 23,
} as const;

export const FollowingNotification = {
  DidFollow: 0,
  DidUnfollow: 1,
  DidDetectUnfollowEvent: 2,
  DidUpdateFollowingState: 3,
  DidChangePreset: 4,
  DidChangeIsUnfollowingHostEnabled: 5,
  DidChangeIsEditModeFollowsHostEnabled: 6,
  DidChangeIsVoiceChatFollowsHostEnabled: 7,
} as const;

export const KeyboardNotification = { DidChange: 0 } as const;

export const MetadataNotification = { DidChange: 0 } as const;

export const MultimediaNotification = { DidChangePlayerIds: 0, DidChangePlayerState: 1 } as const;

/** `DidHitRecordingLimit` never comes from the engine: the recording module makes it for the host. */
export const RecordingNotification = {
  DidChangeFramesCount: 0,
  DidChangeCurrentFrameIndex: 1,
  DidChangeRate: 2,
  DidChangeState: 3,
  DidChangeMode: 4,
  DidChangeActionsState: 5,
  DidChangeIsMuted: 6,
  DidHitRecordingLimit: 1000,
} as const;

export const RendererNotification = { DidChangeProcessingReason: 0, DidChangeIsPreviewingBackground: 1 } as const;

export const SlidesNotification = {
  DidChangeSlides: 0,
  DidChangeSlidesCount: 1,
  DidChangeCurrentSlideId: 2,
  DidChangeCurrentSlideIndex: 3,
  DidChangeCanChange: 4,
  DidChangeCanChangeToPrevious: 5,
  DidChangeCanChangeToNext: 6,
  DidChangeCanAdd: 7,
  DidChangeCanRemove: 8,
  DidChangeCanDuplicate: 9,
  DidChangeCanReorder: 10,
  DidChangeCanRemoveRecording: 11,
  DidChangeCanChangeBackground: 12,
  DidChangeDefaultBackground: 13,
  DidChangeCurrentSlideBackground: 14,
  DidUpdateSlideThumbnail: 15,
} as const;

export const TextNotification = { DidChangeState: 0 } as const;

export const ToolsConfigurationNotification = { DidChange: 0 } as const;

export const TracksNotification = { TracksNeedUpdate: 0, DidChangeTrackEditorActionsState: 1 } as const;

export const VoiceChatNotification = { DidChangeIsEnabled: 0, DidChangeIsMuted: 1, WasMuted: 2 } as const;

export const ZoomNotification = {
  DidChangeIsZooming: 0,
  DidChangeInterfaceZoom: 1,
  DidChangeInterfaceDrawingThickness: 2,
} as const;
