import type { RemoteHost } from './remote.ts';

/**
 * Runs a script in a frame with an origin of its own, for which browsers also start a process: whatever a hostile file
 * runs, loads or blocks there, the board keeps working. `address` is that of the script.
 */
export async function inSandbox(address: string): Promise<RemoteHost> {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`The script of a sandbox can't be loaded: ${answer.status}`);
  const script = (await answer.text()).replaceAll('</script', '<\\/script');
  const frame = document.createElement('iframe');
  frame.setAttribute('sandbox', 'allow-scripts');
  frame.hidden = true;
  frame.srcdoc = `<!doctype html><meta charset="utf-8"><script>${script}</script>`;
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  document.body.append(frame);
  await loaded;
  // Pictures from another process are unpacked where they arrive, and that would block the page.
  const worker = new Worker(new URL('./relay-worker.ts', import.meta.url), { type: 'module' });
  const { port1, port2 } = new MessageChannel();
  worker.postMessage(port1, [port1]);
  frame.contentWindow?.postMessage(undefined, '*', [port2]);
  return {
    talk: worker,
    end: () => {
      frame.remove();
      worker.terminate();
    },
  };
}
