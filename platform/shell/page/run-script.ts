/** The nonce with which the page's policy allows this script. Scripts that it inserts need it too. */
const nonce = document.currentScript?.nonce ?? '';

/** Runs a script in the page's own scope and waits for its result. */
export async function runScript(script: string): Promise<{ value?: unknown; error?: string }> {
  try {
    const value = await evaluate(script);
    JSON.stringify(value);
    return { value };
  } catch (error) {
    return { error: String(error) };
  }
}

function evaluate(script: string): unknown {
  try {
    // biome-ignore lint/security/noGlobalEval: running a script that the main process sends is this function's job
    return globalThis.eval(script);
  } catch (error) {
    if (!(error instanceof EvalError)) throw error;
  }
  // The page's policy forbids `eval`, so insert a script element. That has no result of its own, so try the text as an
  // expression first.
  const run = insert(`(${script}\n)`) ?? insert(`{ ${script}\n }`);
  if (!run) throw new SyntaxError('The main process sent something that is no script');
  return run();
}

/** Returns a function that runs the text; undefined if it isn't valid as a script. */
function insert(body: string): (() => unknown) | undefined {
  const name = `run${crypto.randomUUID().replaceAll('-', '')}`;
  const element = document.createElement('script');
  element.nonce = nonce;
  element.textContent = `window.${name} = () => ${body}`;
  document.documentElement.append(element);
  element.remove();
  const run = Reflect.get(window, name);
  Reflect.deleteProperty(window, name);
  return run;
}
