/** Who a page is for the main process. Its window's creator says so; the page has no say in it. */
export type PageKind =
  | 'menu'
  | 'signin'
  | 'about'
  | 'annotate'
  | 'mini-bar'
  | 'pilot'
  /** The suite's pages that stand before a remote app while it loads or cannot be reached. */
  | 'cover'
  | 'screen-picker'
  /** The page that frames a Spinner or Timer, which speak through its bridge. */
  | 'loader'
  | 'widget'
  /** The maker's remote web apps. */
  | 'whiteboard'
  | 'engagement';

/** The pages of the suite's page bundle. */
export const suitePages = [
  'menu',
  'signin',
  'about',
  'annotate',
  'mini-bar',
  'pilot',
  'cover',
  'screen-picker',
] as const satisfies readonly PageKind[];

/** Everything that ships with the suite: all but the remote web apps. */
export const ownPages = [...suitePages, 'loader', 'widget'] as const satisfies readonly PageKind[];
