import type { ValueOf } from '#common';

/**
 * Constants that the engine shares with its callers. The numbers are part of the interface and of stored files, gaps
 * included; a `Default` is another name for the value of another member.
 */

export const ProjectOrientation = { Landscape: 0, Portrait: 1 } as const;
export type ProjectOrientation = ValueOf<typeof ProjectOrientation>;

export const ProjectRatio = { Standard: 0, Widescreen: 1, Other: 2 } as const;
export type ProjectRatio = ValueOf<typeof ProjectRatio>;

export const EditorMode = {
  None: 0,
  Select: 1,
  Draw: 2,
  Erase: 3,
  Point: 4,
  Fill: 5,
  CutOut: 6,
  Camera: 7,
  AddText: 8,
  AddShape: 9,
} as const;
export type EditorMode = ValueOf<typeof EditorMode>;

export const WhiteboardTool = {
  None: 0,
  Hand: 1,
  Zoom: 2,
  Camera: 3,
  Pen: 4,
  Pencil: 5,
  Highlighter: 6,
  LocalEraser: 7,
  GlobalEraser: 8,
  AddShape: 9,
  AddText: 10,
  Pointer: 11,
  CutOut: 12,
  FloodFill: 14,
} as const;
export type WhiteboardTool = ValueOf<typeof WhiteboardTool>;

export const EngineToolType = {
  AddObject: 0,
  Camera: 5,
  CutOut: 6,
  Draw: 7,
  DrawingInstruments: 8,
  EquationEditor: 9,
  Eraser: 10,
  FloodFill: 12,
  Pointer: 19,
  Resize: 21,
  Rotate: 22,
  Select: 24,
  Text: 27,
  Zoom: 29,
} as const;
export type EngineToolType = ValueOf<typeof EngineToolType>;

export const UserWorkspace = { Normal: 0, Simple: 1, Presentation: 2, Custom: 3 } as const;
export type UserWorkspace = ValueOf<typeof UserWorkspace>;

export const DeleteDrawingsScope = {
  All: 0,
  AllSplit: 1,
  ColumnSplit_1stOf2: 2,
  ColumnSplit_2ndOf2: 3,
  ColumnSplit_1stOf3: 4,
  ColumnSplit_2ndOf3: 5,
  ColumnSplit_3rdOf3: 6,
  ColumnSplit_1stOf4: 7,
  ColumnSplit_2ndOf4: 8,
  ColumnSplit_3rdOf4: 9,
  ColumnSplit_4thOf4: 10,
} as const;
export type DeleteDrawingsScope = ValueOf<typeof DeleteDrawingsScope>;

/** Bits that can be combined. */
export const KeyModifiers = { None: 0, Shift: 1, Control: 2, Alternate: 4, Command: 8 } as const;
export type KeyModifiers = number;

/** Bits that can be combined. */
export const PressedArrows = { None: 0, Left: 1, Up: 2, Right: 4, Down: 8 } as const;
export type PressedArrows = number;

export const DrawSplitMode = { None: 0, TwoColumns: 1, ThreeColumns: 2, FourColumns: 3 } as const;
export type DrawSplitMode = ValueOf<typeof DrawSplitMode>;

export const LaserPointerType = {
  LaserSmall: 0,
  LaserMedium: 1,
  LaserArrow: 2,
  ArrowBlue: 3,
  ArrowGreen: 4,
  ArrowRed: 5,
  PointerWhite: 6,
  PointerBlack: 7,
  Hand: 8,
  JediSwordBlue: 9,
  JediSwordGreen: 10,
  JediSwordRed: 11,
} as const;
export type LaserPointerType = ValueOf<typeof LaserPointerType>;

export const LineType = { Unknown: 0, Eraser: 1, Pen: 2, Highlighter: 3, Pencil: 4 } as const;
export type LineType = ValueOf<typeof LineType>;

export const PencilHardness = { H7: 0, HB: 1, B2: 2, B6: 3 } as const;
export type PencilHardness = ValueOf<typeof PencilHardness>;

export const ShapeType = {
  Rect: 0,
  Line: 1,
  Ellipse: 2,
  Arrow: 3,
  Star: 4,
  RoundedRect: 5,
  RoundedArrow: 6,
  IsoscelesTriangle: 7,
  RightTriangle: 8,
  Parallelogram: 9,
  IsoscelesTrapezoid: 10,
  RectangularTrapezoid: 11,
  Diamond: 12,
  Pentagon: 13,
  Hexagon: 14,
  Octagon: 15,
  FourPointStar: 16,
  FivePointStar: 17,
  EightPointStar: 18,
  TwelvePointStar: 19,
  BlockArrow: 20,
  SpeechBubble: 21,
  DecoratedRect: 22,
  Cross: 23,
  Tick: 24,
  QuarterArc: 25,
  SquareArrow: 26,
  RoundedSquareArrow: 27,
  SmileyFace: 28,
  Factory: 29,
  AnticlockwiseCurve: 30,
  ClockwiseCurve: 31,
  SemiCircle: 32,
  ElbowConnector: 33,
  RightAngle: 34,
  Callout: 35,
  BorderLine: 36,
  Freeform: 500,
  LineChain: 501,
  CurveChain: 502,
  Custom: 503,
  Default: 0,
} as const;
export type ShapeType = ValueOf<typeof ShapeType>;

export const ShapeBorderStyle = {
  None: 0,
  Solid: 1,
  Dashed: 2,
  Dot: 3,
  DashDot: 4,
  DashDotDot: 5,
  Default: 1,
} as const;
export type ShapeBorderStyle = ValueOf<typeof ShapeBorderStyle>;

export const ShapeEndCapType = { None: 0, Radius: 1, Arrow: 2, Default: 0 } as const;
export type ShapeEndCapType = ValueOf<typeof ShapeEndCapType>;

export const CutOutMode = { Rect: 0, Free: 1, Knife: 2, Default: 1 } as const;
export type CutOutMode = ValueOf<typeof CutOutMode>;

/** The device that draws a line. These are bits that can be combined. */
export const LineInputType = { Touch: 1, Mouse: 2, Stylus: 4, Eraser: 8, Palm: 16 } as const;
export type LineInputType = ValueOf<typeof LineInputType>;

export const RecordingStatus = { Pause: 0, Recording: 1, Playing: 2, Seeking: 3 } as const;
export type RecordingStatus = ValueOf<typeof RecordingStatus>;

export const RecordingMode = { Overwrite: 0, Mix: 1, Insert: 2 } as const;
export type RecordingMode = ValueOf<typeof RecordingMode>;

export const RecordingRate = { Rate1: 1, Rate2: 2, Rate4: 4, Rate8: 8, Rate16: 16 } as const;
export type RecordingRate = ValueOf<typeof RecordingRate>;

/** Kinds of change to an object in a recording. */
export const TrackChangeType = { Draw: 0, Add: 1, Move: 2, Change: 3, Erase: 4, Remove: 5, Play: 6, Speak: 7 } as const;
export type TrackChangeType = ValueOf<typeof TrackChangeType>;

export const FollowingPreset = { NotRestricted: 0, Restricted: 1, Broadcast: 2, Custom: 1000 } as const;
export type FollowingPreset = ValueOf<typeof FollowingPreset>;

export const CollaborationPermission = { Edit: 0, View: 1, Host: 2 } as const;
export type CollaborationPermission = ValueOf<typeof CollaborationPermission>;

export const SuspensionReason = {
  NotSuspended: 0,
  UserJoining: 1,
  BeginningRecording: 2,
  FinishingRecording: 3,
  BeginningPlaying: 4,
  FinishingPlaying: 5,
  SeekingRecording: 6,
  Unknown: 100,
} as const;
export type SuspensionReason = ValueOf<typeof SuspensionReason>;

export const CollaborationStopReason = { GoingAway: 0, HardReconnect: 1 } as const;
export type CollaborationStopReason = ValueOf<typeof CollaborationStopReason>;

export const BackgroundPattern = {
  Solid: 0,
  Dots: 1,
  Grid: 2,
  HorizontalLines: 3,
  VerticalLines: 4,
  Texture: 5,
  VZR_Math: 100,
  VZR_Music: 101,
  VZR_Lined: 102,
  VZR_ChineseRice: 103,
  VZR_ChineseField: 104,
  VZR_GermanWriting: 105,
  VZR_GermanHouse: 106,
  SmallDots: 107,
  BigDots: 108,
  Crosses: 109,
  VerticalOnlyLines: 110,
} as const;
export type BackgroundPattern = ValueOf<typeof BackgroundPattern>;

export const BackgroundPatternLine = { Solid: 0, Dashed: 1, Dotted: 2 } as const;
export type BackgroundPatternLine = ValueOf<typeof BackgroundPatternLine>;

export const TextAlignment = { Left: 0, Center: 1, Right: 2, Justified: 3 } as const;
export type TextAlignment = ValueOf<typeof TextAlignment>;

/** Parts of an edited text that the pointer can hit. */
export const TextHitKind = { Body: 0, StartHandle: 1, EndHandle: 2, CaretHandle: 3 } as const;
export type TextHitKind = ValueOf<typeof TextHitKind>;

export const EquationAction = {
  DeleteBackward: 0,
  MoveCursorLeft: 1,
  MoveCursorRight: 2,
  MoveCursorUp: 3,
  MoveCursorDown: 4,
  NewLine: 5,
  Clear: 6,
  DeleteForward: 7,
  MoveCursorToStart: 8,
  MoveCursorToEnd: 9,
  SelectLeft: 10,
  SelectRight: 11,
  SelectLine: 12,
} as const;
export type EquationAction = ValueOf<typeof EquationAction>;

/** Everything in equations besides single characters. */
export const EquationStructure = {
  Fraction: 0,
  Power: 1,
  Index: 2,
  PowerAndIndex: 3,
  Root: 4,
  NthRoot: 5,
  Sum: 6,
  Product: 7,
  Integral: 8,
  Limit: 9,
  Parentheses: 10,
  Brackets: 11,
  Braces: 12,
  Bars: 13,
  Binomial: 14,
  ColumnVector: 15,
  Matrix2: 16,
  Matrix3: 17,
  System: 18,
  Cases: 19,
  Vector: 20,
  Bar: 21,
  Hat: 22,
  Tilde: 23,
  Dot: 24,
  DoubleDot: 25,
  Underline: 26,
  Text: 27,
} as const;
export type EquationStructure = ValueOf<typeof EquationStructure>;

export const TracksUpdateScope = { None: 0, Full: 1, Partial: 2 } as const;
export type TracksUpdateScope = ValueOf<typeof TracksUpdateScope>;

export const GraphicObjectKind = { Placeholder: 0, VideoFromCamera: 1, Text: 3, StickyNote: 4, Equation: 5 } as const;
export type GraphicObjectKind = ValueOf<typeof GraphicObjectKind>;

export const ImportFit = {
  None: 0,
  FitToProjectSize: 1,
  DecreaseToProjectSize: 2,
  IncreaseToProjectSize: 3,
} as const;
export type ImportFit = ValueOf<typeof ImportFit>;

/** Bits that can be combined. `Any` has the value of `Photos`, so the two can't be told apart. */
export const PlaceholderType = {
  Photos: 2,
  Document: 4,
  Clipart: 8,
  Browser: 16,
  NewVideo: 32,
  NewImage: 64,
  Text: 128,
  NewAudio: 256,
  Audio: 512,
  Equation: 1024,
  Any: 2,
} as const;
export type PlaceholderType = number;

export const DocumentImportMode = {
  SeparateSlides: 0,
  Grid: 1,
  Vertical: 2,
  Horizontal: 3,
  DiagonalStack: 4,
  Default: 0,
} as const;
export type DocumentImportMode = ValueOf<typeof DocumentImportMode>;

export const EngineGestureState = {
  Possible: 0,
  Began: 1,
  Changed: 2,
  Ended: 3,
  Cancelled: 4,
  Failed: 5,
} as const;
export type EngineGestureState = ValueOf<typeof EngineGestureState>;

export const PointerInputType = { Mouse: 0, Stylus: 1, Touch: 2, Wheel: 3 } as const;
export type PointerInputType = ValueOf<typeof PointerInputType>;

export const MinimapDisplayMode = { Never: 0, OnMoveZoom: 1, Always: 2 } as const;
export type MinimapDisplayMode = ValueOf<typeof MinimapDisplayMode>;

export const MinimapPosition = { Left: 0, Right: 1, Default: 1 } as const;
export type MinimapPosition = ValueOf<typeof MinimapPosition>;

export const MeasurementSystem = { Auto: 0, Metric: 1, Imperial: 2 } as const;
export type MeasurementSystem = ValueOf<typeof MeasurementSystem>;

/** Results of requests to the cloud's store. */
export const CloudStorageResult = { Success: 0, ListingFailed: 8, UploadFailed: 9, DownloadFailed: 10 } as const;
export type CloudStorageResult = ValueOf<typeof CloudStorageResult>;

/** Values of an object's `type`. */
export const WhiteboardObjectType = {
  Audio: 'RZAudioGraphicObject',
  Document: 'RZDocumentObject',
  Drawing: 'RZDrawingObject',
  Equation: 'RZEquationObject',
  Placeholder: 'RZGraphicObject',
  Group: 'RZGraphicObjectFamily',
  Image: 'RZImageObject',
  Model3D: 'RZModel3DObject',
  Shape: 'RZShapeObject',
  Text: 'RZTextObject',
  Video: 'RZVideoObject',
  Browser: 'RZWebObject',
} as const;
export type WhiteboardObjectType = ValueOf<typeof WhiteboardObjectType>;

/** The kinds of gesture that the Select tool is asked about. */
export const SelectGestureKind = {
  Drag: 0,
  GeneralPinch: 1,
  IndividualPinch: 2,
  SingleTap: 3,
  DoubleTap: 4,
  TripleTap: 5,
  TwoFingerTap: 6,
  SecondaryTap: 7,
  ButtonTap: 8,
  Press: 9,
  Wheel: 10,
  ControlWheel: 11,
  ShiftWheel: 12,
} as const;
export type SelectGestureKind = (typeof SelectGestureKind)[keyof typeof SelectGestureKind];
