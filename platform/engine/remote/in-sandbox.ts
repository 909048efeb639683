import { type Calls, connectCalls } from './calls.ts';

/**
 * For the script that runs in a sandbox: answers calls from the page. Resolves to a function that makes calls to it.
 */
export function answerPage(offered: Calls<object>): Promise<ReturnType<typeof connectCalls>> {
  return new Promise((resolve) => {
    window.addEventListener('message', function hear({ source, ports: [port] }: MessageEvent) {
      if (source !== window.parent || !port) return;
      window.removeEventListener('message', hear);
      resolve(connectCalls(port, offered));
    });
  });
}
