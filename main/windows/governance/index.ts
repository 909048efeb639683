/*
 * Gathers the governance modules behind one entry point and chooses the adapter for the platform,
 * so the shell must be installed before `createGovernance` runs.
 */
import { shell } from '#platform/shell';
import { MacAdapter } from './mac-adapter.ts';
import { MacWorkspaceManager } from './mac-workspace-manager.ts';
import { WindowGovernance } from './window-governance.ts';
import { WindowsAdapter } from './windows-adapter.ts';

export * from './adapter.ts';
export { isOfOtherProgram, isOtherProgramInFront } from './external-focus-service.ts';
export * from './mac-workspace-manager.ts';
export * from './policies.ts';
export * from './window-governance.ts';
export { traceWorkspace } from './workspace-diagnostics.ts';

/** Creates the window governance for the running system. */
export function createGovernance(): WindowGovernance {
  const mac = shell().platform === 'darwin';
  // Any platform other than macOS gets the Windows rules. On macOS, repeated calls share one
  // workspace manager.
  return new WindowGovernance(mac ? new MacAdapter(MacWorkspaceManager.getInstance()) : new WindowsAdapter());
}
