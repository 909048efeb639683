import { shell } from '#platform/shell';

/**
 * Ends the suite without asking. An ordinary quit asks the teacher about her ink first, and on macOS only closes the
 * windows.
 */
export function quitForGood(): void {
  const { application } = shell();
  application.properties.__qtsHardQuitRequested = true;
  application.quit();
}
