import { shell } from '#platform/shell';
import { configStorage } from '../../configuration/index.ts';
import { quitForGood } from '../../finishing/index.ts';
import { SignInStorage, UserProfileStorage } from '../../storage/index.ts';

/** Testers talk to another of the maker's clouds. It knows neither the region nor the teacher, and the suite starts anew. */
export function switchEnvironment(environment: string): void {
  configStorage.setModel({ environment });
  SignInStorage.getInstance().delete();
  UserProfileStorage.getInstance().delete();
  shell().application.relaunch();
  quitForGood();
}
