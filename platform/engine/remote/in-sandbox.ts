import { type Calls, converse } from './calls.ts';

/** For the script that runs in a sandbox: answers the page, and answers how to ask it. */
export function answerPage(offered: Calls<object>): Promise<ReturnType<typeof converse>> {
  return new Promise((resolve) => {
    window.addEventListener('message', function hear({ source, ports: [port] }: MessageEvent) {
      if (source !== window.parent || !port) return;
      window.removeEventListener('message', hear);
      resolve(converse(port, offered));
    });
  });
}
