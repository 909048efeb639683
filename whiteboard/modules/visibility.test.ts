import { expect, test } from 'vitest';
import { UserWorkspace, WhiteboardTool } from '#platform/engine';
import { type VisibilityState, type VisibilityStateOptions, visibilityFor } from './visibility-rules.ts';

const normal: VisibilityStateOptions = {
  isRestrictedParticipant: false,
  currentWorkspace: UserWorkspace.Normal,
  currentTool: WhiteboardTool.Pen,
  primaryUIOptions: {},
  restrictedUIOptions: {},
  isPreviewingBackground: false,
  isSplitScreenDrawActive: false,
};

const parts = Object.keys(visibilityFor(normal)).filter((flag) => !flag.endsWith('Workspace'));
const without = (...hidden: readonly string[]) => parts.filter((part) => !hidden.includes(part));

test.each<[string, Partial<VisibilityStateOptions>, readonly string[]]>([
  ['the normal workspace', {}, parts],
  [
    'a presentation',
    { currentWorkspace: UserWorkspace.Presentation },
    [
      'showSideBar',
      'showSlidesMenu',
      'showPenTool',
      'showPencilTool',
      'showEraserTool',
      'showPointerTool',
      'showZoomTool',
    ],
  ],
  [
    'the simple workspace',
    { currentWorkspace: UserWorkspace.Simple },
    without('showHighlighterTool', 'showCutoutTool', 'showZoomTool'),
  ],
  [
    'a custom workspace without a pen',
    { currentWorkspace: UserWorkspace.Custom, primaryUIOptions: { hidePenTool: true } },
    without('showPenTool'),
  ],
  ['the camera', { currentTool: WhiteboardTool.Camera }, []],
  [
    'a guest who may not share',
    { isRestrictedParticipant: true, restrictedUIOptions: { hideShare: true } },
    without('showShareMenu', 'showCollaborationMenu'),
  ],
  [
    'the preview of a background',
    { isPreviewingBackground: true },
    without('showSideBar', 'showRecordingMenu', 'showDeleteTool', 'showContextMenu', 'showZoomTool'),
  ],
  [
    'a split screen',
    { isSplitScreenDrawActive: true },
    without(
      ...['showSideBar', 'showHeaderBar', 'showRecordingMenu', 'showSlidesMenu', 'showCollaborationMenu'],
      ...['showShareMenu', 'showZoomTool'],
    ),
  ],
])('%s shows only its own controls', (_, options, shown) => {
  const state = visibilityFor({ ...normal, ...options });
  expect(parts.filter((part) => state[part as keyof VisibilityState]).sort()).toEqual([...shown].sort());
});
