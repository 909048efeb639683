import { shell } from '#platform/shell';

/** Windows adds this argument when it starts the suite at login. */
export const OPEN_AT_LOGIN_ARGUMENT = '--open-at-login';

let openingAtLogin = false;

/** Detects a start at login. Until `endOpenAtLoginPhase` no window then forces itself to the front. */
export function detectOpenAtLogin(): void {
  const { application, platform } = shell();
  openingAtLogin =
    platform === 'win32'
      ? application.argv.some((argument) => argument.trim() === OPEN_AT_LOGIN_ARGUMENT)
      : application.wasOpenedAtLogin();
  if (openingAtLogin) console.log('Application is opening at login.');
}

export function isOpeningAtLogin(): boolean {
  return openingAtLogin;
}

export function endOpenAtLoginPhase(): void {
  if (openingAtLogin) console.log('Application has finished opening at login.');
  openingAtLogin = false;
}
