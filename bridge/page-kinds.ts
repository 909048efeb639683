/**
 * The kind of a page decides which messages it may send. The main process sets it when it creates the window; the page
 * can't change it.
 */
export type PageKind =
  | 'menu'
  | 'signin'
  | 'about'
  | 'annotate'
  | 'mini-bar'
  | 'pilot'
  /** The suite's pages that are shown while a remote app is loading or can't be reached. */
  | 'cover'
  | 'screen-picker'
  /** The page that embeds a Spinner or Timer, whose messages go through its bridge. */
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

/** All pages that ship with the suite, which excludes the remote web apps. */
export const ownPages = [...suitePages, 'loader', 'widget'] as const satisfies readonly PageKind[];
