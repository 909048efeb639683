import { vi } from 'vitest';
import { logText } from '#common';
import type { Cloud, User } from '#platform/cloud';
import { installShell } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { configStorage, setDeploymentSettings } from '../configuration/index.ts';
import { getUserProfile } from './account-api.ts';
import { IdentityManager } from './identity-manager.ts';

/** Starts from a fresh installation that is configured for this cloud. */
export function openAccount(cloud: Cloud, desktop = createTestShell()): IdentityManager {
  installShell(desktop);
  setDeploymentSettings(cloud.settings);
  return new IdentityManager();
}

/** Signs a teacher in, with tokens and profile. The web session is left out, because it needs a browser. */
export async function signInWithoutWebSession(cloud: Cloud, manager: IdentityManager, user: User): Promise<void> {
  const redirect = await redirectFor(cloud, manager, user);
  configStorage.updateModel({ region: redirect.searchParams.get('region') });
  const [code, device] = ['code', 'device_id'].map((name) => redirect.searchParams.get(name)!);
  if (!(await manager.codeAuthentication(code!, device!))) throw new Error('The cloud took no code');
  await getUserProfile();
}

/** The address to which the system browser is redirected once the teacher has chosen her account. */
export async function redirectFor(cloud: Cloud, manager: IdentityManager, user: User): Promise<URL> {
  return new URL(await cloud.signIn((await manager.getAppAuthorizeURL())!, user));
}

/** Captures the log from now on. The returned function gives all lines so far. */
export function readLog(): () => string {
  const lines: string[] = [];
  for (const level of ['log', 'info', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...args) => void lines.push(logText(args)));
  }
  return () => lines.join('\n');
}
