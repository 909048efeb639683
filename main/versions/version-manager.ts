import { shell } from '#platform/shell';

/** Versions of the suite's parts. They are built together, but numbered separately. */
const partVersions = {
  apps: '0.4.0',
  annotate: '1.0.0',
  spinner: '1.0.0',
  timer: '1.0.0',
  whiteboardSdk: '1.0.0',
};

export type Versions = { app: string } & Readonly<Record<keyof typeof partVersions, string>>;

/** The versions for the About page and the log. */
export class VersionManager {
  getVersions(): Versions {
    return { app: shell().application.version, ...partVersions };
  }

  getAppVersion(): string {
    return shell().application.version;
  }
}
