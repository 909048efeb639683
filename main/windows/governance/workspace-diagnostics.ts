/** Whether the macOS lines about Spaces, the dock and the application's activity are written. */
export function tracesWorkspace(): boolean {
  return process.env.QTS_WORKSPACE_DIAGNOSTICS === 'true';
}

/**
 * Writes one line with what `gather` knows, as JSON. Gathers nothing while the lines are off, and never throws; what goes
 * wrong is told with the stage.
 */
export function traceWorkspace(prefix: string, gather: () => Readonly<Record<string, unknown>>, stage?: string): void {
  if (!tracesWorkspace()) return;
  try {
    console.log(`${prefix} ${JSON.stringify({ timestamp: Date.now(), ...gather() })}`);
  } catch (error) {
    console.warn(`${prefix} failed${stage ? ` stage=${stage}` : ''}:`, error);
  }
}
