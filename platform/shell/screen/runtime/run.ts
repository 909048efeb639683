/** Runs a script in the page's own scope and waits for its result. */
export async function runScript(script: string): Promise<{ value?: unknown; error?: string }> {
  try {
    // biome-ignore lint/security/noGlobalEval: running a script that the main process sends is this function's job
    const value = await globalThis.eval(script);
    JSON.stringify(value);
    return { value };
  } catch (error) {
    return { error: String(error) };
  }
}
