import type { ExternalLinkId, ThirdPartyApp, WidgetTypeEntry } from '#common';
import type { SuiteMessageId } from '#i18n/suite';
import type { IconComponent } from './tool-icon.tsx';

/** An image address or a component. */
export type ToolImage = string | IconComponent;

/** What the launcher needs to know about a tool. */
export interface LauncherTool {
  /** The message id of the tool's name. */
  labelKey: SuiteMessageId;
  /** The name in usage events. */
  analyticsName: string;
  icon: ToolImage;
  /** The tool's place in the default arrangement. */
  menuPlacement: 'menu-bar' | 'apps-menu' | 'none';
  /** The widget that the tool opens, if any. */
  widget?: WidgetTypeEntry;
  /** Called before the launch is counted. If it returns false, it has told the teacher why. */
  mayLaunch?(launcher: Launcher): Promise<boolean>;
  /** Starts the tool. `label`: the name that the teacher sees. */
  launch(launcher: Launcher, label: string): void | Promise<void>;
}

/** The launcher's functions for tools. Those that open something also close the launcher. */
export interface Launcher {
  openWindow(address: string): void;
  /** On macOS the window opens only after the launcher has closed. */
  openAfterClose(address: string): Promise<void>;
  openMicroApp(page: string, label: string): void;
  openWidget(widget: WidgetTypeEntry, label: string): Promise<void>;
  openAnnotate(): Promise<void>;
  openExternalLink(link: ExternalLinkId): void;
  /** The next two return undefined outside the suite. */
  isAppInstalled(app: ThirdPartyApp): Promise<boolean | undefined>;
  mayCaptureScreen(): Promise<boolean | undefined>;
  tell(notice: LaunchNotice): void;
}

/** A message that the launcher shows instead of opening a tool. */
export type LaunchNotice = { about: 'no-corvela' | 'no-screen-capture' } | { about: 'no-widget'; label: string };
