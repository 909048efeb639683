import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Identifies a process. Ids are reused, so the start time distinguishes two processes with the same id, if it is known.
 */
export interface ProcessMark {
  pid: number;
  started?: string | undefined;
}

export function markOf(pid: number): ProcessMark {
  return { pid, started: startTime(pid) };
}

/**
 * Whether a process is still running. "perhaps": its id is in use, but it isn't known by which process. On Windows and
 * macOS this may take a second, because it runs another program.
 */
export function processState({ pid, started }: ProcessMark): 'running' | 'perhaps' | 'ended' {
  if (!isInUse(pid)) return 'ended';
  const now = startTime(pid);
  if (now === undefined || started === undefined) return 'perhaps';
  return isSameStart(now, started) ? 'running' : 'ended';
}

/** Whether any process has this id. */
export function isInUse(pid: number): boolean {
  try {
    process.kill(pid, 0);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ESRCH') return false;
  }
  return true;
}

/** On Linux in clock ticks since the machine was started, read from a file; elsewhere in milliseconds since 1970. */
function startTime(pid: number): string | undefined {
  if (process.platform === 'linux') return ticksAtStart(pid);
  if (pid === process.pid) return String(Math.round(performance.timeOrigin));
  const time = process.platform === 'win32' ? askWindows(pid) : askUnix(pid);
  return Number.isFinite(time) ? String(time) : undefined;
}

/**
 * A program starts some moments after the system has created its process, and systems report that time in whole
 * seconds.
 */
function isSameStart(created: string, begun: string): boolean {
  if (process.platform === 'linux') return created === begun;
  const delay = Number(begun) - Number(created);
  return delay > -2000 && delay < 60_000;
}

function ticksAtStart(pid: number): string | undefined {
  try {
    const line = readFileSync(`/proc/${pid}/stat`, 'utf8');
    return line.slice(line.lastIndexOf(')') + 2).split(' ')[19];
  } catch {
    return undefined;
  }
}

function askUnix(pid: number): number {
  return Date.parse(`${ask('/bin/ps', ['-o', 'lstart=', '-p', String(pid)])} UTC`);
}

/** Windows counts in steps of 100 nanoseconds since the year 1601. */
function askWindows(pid: number): number {
  const powerShell = join(process.env.SystemRoot ?? 'C:\\Windows', 'System32/WindowsPowerShell/v1.0/powershell.exe');
  const command = `(Get-Process -Id ${pid}).StartTime.ToFileTimeUtc()`;
  const steps = ask(powerShell, ['-NoProfile', '-NonInteractive', '-Command', command]);
  return steps === '' ? Number.NaN : Math.round(Number(steps) / 10_000 - 11_644_473_600_000);
}

/** Returns an empty text if the program is missing or has no output. */
function ask(program: string, args: readonly string[]): string {
  const env = { ...process.env, LC_ALL: 'C', TZ: 'UTC' };
  const { stdout } = spawnSync(program, args, { encoding: 'utf8', env, timeout: 5000, windowsHide: true });
  return (stdout ?? '').trim();
}
