import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { JWTPayload } from 'jose';
import type { DeploymentSettings, Remover } from '#common';
import { deploymentSettings } from './client-configuration.ts';
import { formProof, startSession } from './identity/visitor.ts';
import { resolveLocalhostNames } from './localhost-names.ts';
import type { User } from './records.ts';
import { endCloud, runCloud } from './running-cloud.ts';
import type { FailRule } from './server/failures.ts';
import type { SeenRequest } from './server/request-log.ts';
import { stageOf } from './service-addresses.ts';
import type { Lifetimes } from './services.ts';
import { webAppAddresses } from './web/web-apps.ts';

export interface CloudOptions {
  /** The folder of the cloud's data. By default a new folder, which is deleted at the end. */
  folder?: string;
  /** In seconds. */
  lifetimes?: Partial<Lifetimes>;
  /** The folder with the built pages of the Spinner and the Timer. */
  webPages?: string;
}

/** A cloud in this process, for tests. */
export interface Cloud {
  /** The address of the control page, on which the user can make the cloud fail. */
  address: string;
  /** The addresses of the Spinner and the Timer as web pages, in the first region. */
  webApps: Readonly<Record<'spinner' | 'timer', string>>;
  /** The address of the page that simulates a classroom panel with both in it. */
  panel: string;
  /** The settings with which the suite uses this cloud, and their file. */
  settings: DeploymentSettings;
  settingsFile: string;
  /** The home region of the first is "us-east-2", that of the second "eu-central-1". */
  users: readonly User[];
  /** Changes apply to codes, tokens and sessions that are issued or extended afterwards. */
  lifetimes: Lifetimes;
  /** Makes requests fail until the rule is used up or removed. */
  fail(rule: FailRule): Remover;
  /** All requests so far, or those of one path, the oldest first. */
  requests(path?: string): readonly SeenRequest[];
  /**
   * Opens a sign-in address as a browser does, and chooses the account. Returns the address to which the browser is
   * redirected.
   */
  signIn(address: string, user: User): Promise<string>;
  /**
   * Opens a sign-out address in a browser where the user is signed in, or nobody if there is none. Returns the address
   * to which the browser is redirected.
   */
  signOut(address: string, user?: User): Promise<string>;
  /**
   * Creates the token that another of the maker's apps would write when the account is signed out there. `claims`
   * override its own.
   */
  signOutTokenFor(user: User, claims?: JWTPayload): Promise<string>;
  stop(): Promise<void>;
}

export async function startCloud({ folder, ...options }: CloudOptions = {}): Promise<Cloud> {
  resolveLocalhostNames();
  const own = folder ?? mkdtempSync(join(tmpdir(), 'tessaro-cloud-'));
  const running = await runCloud(own, options);
  if (!running) throw new Error(`The cloud of ${own} runs already`);
  const { services, settingsFile } = running;
  const { file, places, failures, log, tokens } = services;

  const send = async (address: string, fields: Record<string, string>, cookies: readonly string[] = []) => {
    const headers = { cookie: cookies.map((cookie) => cookie.split(';')[0]).join('; ') };
    const asked = await fetch(address, { headers, redirect: 'manual' });
    if (asked.status !== 200) throw new Error(`The page answered ${asked.status}: ${await asked.text()}`);
    const body = new URLSearchParams({ proof: formProof(services), ...fields });
    const answer = await fetch(address, { method: 'POST', headers, body, redirect: 'manual' });
    const target = answer.headers.get('location');
    if (target === null) throw new Error(`The form was answered with ${answer.status}: ${await answer.text()}`);
    return target;
  };

  return {
    address: places.control,
    webApps: webAppAddresses(places),
    panel: `${places.central('panel')}/`,
    settings: deploymentSettings(services),
    settingsFile,
    users: file.records.users,
    lifetimes: services.lifetimes,
    fail: (rule) => failures.add(rule),
    requests: (path) => log.requests.filter((request) => path === undefined || request.path === path),
    signIn: (address, user) => send(address, { account: user.id }),
    signOut: (address, user) => send(address, { choice: 'sign-out' }, user && startSession(services, user.id)),
    signOutTokenFor: (user, claims) =>
      tokens.signOutToken(user.id, stageOf(user.region), services.lifetimes.signOutToken, claims),
    stop: async () => {
      await endCloud(running);
      if (folder === undefined) rmSync(own, { recursive: true, force: true });
    },
  };
}
