/** Whether diagnostics about Spaces, the dock and the application's activity are logged on macOS. */
export function tracesWorkspace(): boolean {
  return process.env.QTS_WORKSPACE_DIAGNOSTICS === 'true';
}

/**
 * Logs the result of `gather` as JSON. Does nothing if diagnostics are off, and never throws: errors are logged with
 * `stage`.
 */
export function traceWorkspace(prefix: string, gather: () => Readonly<Record<string, unknown>>, stage?: string): void {
  if (!tracesWorkspace()) return;
  try {
    console.log(`${prefix} ${JSON.stringify({ timestamp: Date.now(), ...gather() })}`);
  } catch (error) {
    console.warn(`${prefix} failed${stage ? ` stage=${stage}` : ''}:`, error);
  }
}
