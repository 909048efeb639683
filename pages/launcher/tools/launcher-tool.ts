import type { ExternalLinkId, ThirdPartyApp, WidgetTypeEntry } from '#common';
import type { SuiteMessageId } from '#i18n/suite';
import type { IconComponent } from './tool-icon.tsx';

/** A picture's address, or a drawing. */
export type ToolImage = string | IconComponent;

/** All that the launcher must know of a tool. */
export interface LauncherTool {
  /** The message id of its name. */
  labelKey: SuiteMessageId;
  /** Its name in telemetry. */
  analyticsName: string;
  icon: ToolImage;
  /** Where it stands until the teacher moves it. */
  menuPlacement: 'menu-bar' | 'apps-menu' | 'none';
  /** The widget that it opens, if it opens one. */
  widget?: WidgetTypeEntry;
  /** Asked before the launch counts; tells the teacher why not. */
  mayLaunch?(launcher: Launcher): Promise<boolean>;
  /** Starts it, under the name that the teacher sees. */
  launch(launcher: Launcher, label: string): void | Promise<void>;
}

/** What a tool can ask of the launcher. Whatever opens something also closes the launcher. */
export interface Launcher {
  openWindow(address: string): void;
  /** On macOS the window comes only once the launcher has gone. */
  openAfterClose(address: string): Promise<void>;
  openMicroApp(page: string, label: string): void;
  openWidget(widget: WidgetTypeEntry, label: string): Promise<void>;
  openAnnotate(): Promise<void>;
  openExternalLink(link: ExternalLinkId): void;
  /** These two answer nothing when nobody can be asked. */
  isAppInstalled(app: ThirdPartyApp): Promise<boolean | undefined>;
  mayCaptureScreen(): Promise<boolean | undefined>;
  tell(notice: LaunchNotice): void;
}

/** What the launcher tells the teacher in place of a tool. */
export type LaunchNotice = { about: 'no-corvela' | 'no-screen-capture' } | { about: 'no-widget'; label: string };
