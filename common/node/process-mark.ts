import { readFileSync } from 'node:fs';

/** Process ids are used again, so the start time tells two processes of one id apart where it can. */
export interface ProcessMark {
  pid: number;
  started?: string | undefined;
}

export function markOf(pid: number): ProcessMark {
  return { pid, started: startTime(pid) };
}

/** Whether a process still runs. "perhaps": its id is in use, and nothing tells by whom. */
export function lifeOf({ pid, started }: ProcessMark): 'running' | 'perhaps' | 'ended' {
  try {
    process.kill(pid, 0);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ESRCH') return 'ended';
  }
  const now = startTime(pid);
  if (now === undefined || started === undefined) return 'perhaps';
  return now === started ? 'running' : 'ended';
}

/** In clock ticks since the machine started; only Linux tells it in a file. */
function startTime(pid: number): string | undefined {
  try {
    const line = readFileSync(`/proc/${pid}/stat`, 'utf8');
    return line.slice(line.lastIndexOf(')') + 2).split(' ')[19];
  } catch {
    return undefined;
  }
}
