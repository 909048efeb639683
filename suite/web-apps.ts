import { homedir } from 'node:os';
import { join } from 'node:path';
import { logUncaughtErrors } from '#common/node';
import { joinCloud, type Membership } from '#platform/cloud';
import { AppWindow } from './app-window.ts';

/** A program that runs until `leave` is called. */
interface Service {
  leave(): Promise<void>;
}

const cloudFolder = join(homedir(), '.tessaro-cloud');

/**
 * The program of `npm run web`. Joins the cloud of `npm start`, or runs it, so that the web pages and the suite share
 * teachers, lists and settings. The cloud runs until `leave` is called.
 */
export async function serveWebApps(): Promise<Service> {
  const { cloud, leave } = await enterCloud();
  const { spinner, timer } = cloud.webApps;
  process.stdout.write(
    `The Spinner is on ${spinner}\nThe Timer is on ${timer}\nTheir cloud can be watched, and told to fail, on ${cloud.address}\n`,
  );
  return { leave };
}

/**
 * The program of `npm run panel`. Does the same for the page that simulates a classroom panel. Ends when the browser's
 * window is closed.
 */
export async function showPanel(browser: string | undefined, end: () => void): Promise<Service> {
  const { cloud, leave } = await enterCloud();
  process.stdout.write(`The classroom panel is on ${cloud.panel}\n`);
  if (!browser) return { leave };
  const window = new AppWindow(browser, cloud.panel, join(cloudFolder, 'panel'));
  void window.ended.then(end);
  return {
    leave: async () => {
      await window.close();
      await leave();
    },
  };
}

async function enterCloud(): Promise<Service & { cloud: Membership }> {
  const cloud = await joinCloud({ folder: cloudFolder, webPages: join(import.meta.dirname, '../web') });
  logUncaughtErrors();
  const stay = setInterval(() => {}, 2 ** 30);
  return {
    cloud,
    leave: async () => {
      clearInterval(stay);
      await cloud.leave();
    },
  };
}
