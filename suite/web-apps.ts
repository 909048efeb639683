import { homedir } from 'node:os';
import { join } from 'node:path';
import { joinCloud, type Membership } from '#platform/cloud';

/**
 * The program of `npm run web`: joins the cloud of `npm start`, or runs it, so that the web pages and the suite have the
 * same teachers, lists and settings. It stays until the membership ends.
 */
export async function serveWebApps(): Promise<Pick<Membership, 'leave'>> {
  const cloud = await joinCloud({
    folder: join(homedir(), '.tessaro-cloud'),
    webPages: join(import.meta.dirname, '../web'),
  });
  const stay = setInterval(() => {}, 2 ** 30);
  const { spinner, timer } = cloud.webApps;
  process.stdout.write(
    `The Spinner is on ${spinner}\nThe Timer is on ${timer}\nTheir cloud can be watched, and told to fail, on ${cloud.address}\n`,
  );
  return {
    leave: async () => {
      clearInterval(stay);
      await cloud.leave();
    },
  };
}
