import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createTestShell } from '#platform/shell/browser';

/** The cloud of a development build and that of a shipped one. */
const clouds = {
  dev: { environment: 'dev', region: 'us-east-2' },
  prod: { environment: 'prod', region: 'us-west-2' },
};

/** A sign-in that no server accepts, and that doesn't expire. */
const madeUp = { id_token: 'none', xsrf_token: 'none', qvn_session: 'none', expirationDate: 4_000_000_000 };

/** Writes the files of a sign-in into a user-data folder, so that the suite starts with its launcher. */
export function signInBefore(
  userData: string,
  user = 'ada',
  build: keyof typeof clouds = 'dev',
  signIn: Readonly<Record<string, unknown>> = madeUp,
): void {
  const { encryption } = createTestShell({ userData });
  const records = {
    'tessaro-config': clouds[build],
    'sign-in': { ...signIn, user_id: user },
    'user-profile': { userId: user, displayName: user, email: `${user}@school.example` },
  };
  for (const [file, record] of Object.entries(records)) {
    writeFileSync(join(userData, `${file}-storage.data`), encryption.encrypt(JSON.stringify(record)));
  }
}
