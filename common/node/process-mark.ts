import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Process ids are used again, so the start time tells two processes of one id apart where it can. */
export interface ProcessMark {
  pid: number;
  started?: string | undefined;
}

export function markOf(pid: number): ProcessMark {
  return { pid, started: startTime(pid) };
}

/**
 * Whether a process still runs. "perhaps": its id is in use, and nothing tells by whom. On Windows and macOS the answer
 * may take a second, since another program has to be asked.
 */
export function lifeOf({ pid, started }: ProcessMark): 'running' | 'perhaps' | 'ended' {
  if (!isInUse(pid)) return 'ended';
  const now = startTime(pid);
  if (now === undefined || started === undefined) return 'perhaps';
  return isSameStart(now, started) ? 'running' : 'ended';
}

/** Whether there is a process of this id, whichever it is. */
export function isInUse(pid: number): boolean {
  try {
    process.kill(pid, 0);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ESRCH') return false;
  }
  return true;
}

/** In clock ticks since the machine started on Linux, which tells it in a file; elsewhere in milliseconds since 1970. */
function startTime(pid: number): string | undefined {
  if (process.platform === 'linux') return ticksAtStart(pid);
  if (pid === process.pid) return String(Math.round(performance.timeOrigin));
  const time = process.platform === 'win32' ? askWindows(pid) : askUnix(pid);
  return Number.isFinite(time) ? String(time) : undefined;
}

/** A program begins some moments after the system has created its process, and systems tell that time in whole seconds. */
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

/** Windows counts in steps of 100 nanoseconds, from the year 1601. */
function askWindows(pid: number): number {
  const powerShell = join(process.env.SystemRoot ?? 'C:\\Windows', 'System32/WindowsPowerShell/v1.0/powershell.exe');
  const command = `(Get-Process -Id ${pid}).StartTime.ToFileTimeUtc()`;
  const steps = ask(powerShell, ['-NoProfile', '-NonInteractive', '-Command', command]);
  return steps === '' ? Number.NaN : Math.round(Number(steps) / 10_000 - 11_644_473_600_000);
}

/** Nothing from a program that isn't there, or doesn't know. */
function ask(program: string, args: readonly string[]): string {
  const env = { ...process.env, LC_ALL: 'C', TZ: 'UTC' };
  const { stdout } = spawnSync(program, args, { encoding: 'utf8', env, timeout: 5000, windowsHide: true });
  return (stdout ?? '').trim();
}
