import { shell } from '#platform/shell';
import { configStorage } from '../../configuration/index.ts';
import { quitForGood } from '../../finishing/index.ts';
import { SignInStorage, UserProfileStorage } from '../../storage/index.ts';

/**
 * Switches to another of the maker's clouds, for testers. Region and teacher are unknown there, so the suite restarts
 * signed out.
 */
export function switchEnvironment(environment: string): void {
  configStorage.setModel({ environment });
  SignInStorage.getInstance().delete();
  UserProfileStorage.getInstance().delete();
  shell().application.relaunch();
  quitForGood();
}
