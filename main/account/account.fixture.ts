import { vi } from 'vitest';
import { logText } from '#common';
import type { Cloud, User } from '#platform/cloud';
import { installShell } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { configStorage, setDeploymentSettings } from '../configuration/index.ts';
import { getUserProfile } from './account-api.ts';
import { IdentityManager } from './identity-manager.ts';

/** A fresh installation that knows the cloud, and a manager of its own. */
export function openAccount(cloud: Cloud, desktop = createTestShell()): IdentityManager {
  installShell(desktop);
  setDeploymentSettings(cloud.settings);
  return new IdentityManager();
}

/** Signs a teacher in up to her tokens and profile. The web session needs a browser. */
export async function signInWithoutWebSession(cloud: Cloud, manager: IdentityManager, user: User): Promise<void> {
  const redirect = await redirectFor(cloud, manager, user);
  configStorage.updateModel({ region: redirect.searchParams.get('region') });
  const [code, device] = ['code', 'device_id'].map((name) => redirect.searchParams.get(name)!);
  if (!(await manager.codeAuthentication(code!, device!))) throw new Error('The cloud took no code');
  await getUserProfile();
}

/** What the system browser hands to the suite when the teacher has chosen her account there. */
export async function redirectFor(cloud: Cloud, manager: IdentityManager, user: User): Promise<URL> {
  return new URL(await cloud.signIn((await manager.getAppAuthorizeURL())!, user));
}

/** Everything that is written to the log from now on. */
export function readLog(): () => string {
  const lines: string[] = [];
  for (const level of ['log', 'info', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...args) => void lines.push(logText(args)));
  }
  return () => lines.join('\n');
}
