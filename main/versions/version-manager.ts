import { shell } from '#platform/shell';

/** The versions of the suite's parts, which are built together and yet go their own ways. */
const partVersions = {
  apps: '0.4.0',
  annotate: '1.0.0',
  spinner: '1.0.0',
  timer: '1.0.0',
  whiteboardSdk: '1.0.0',
};

export type Versions = { app: string } & Readonly<Record<keyof typeof partVersions, string>>;

/** What the About page and the log say of the versions. */
export class VersionManager {
  getVersions(): Versions {
    return { app: shell().application.version, ...partVersions };
  }

  getAppVersion(): string {
    return shell().application.version;
  }
}
