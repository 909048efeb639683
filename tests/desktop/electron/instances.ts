import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

interface Start {
  argv: readonly string[];
  folder: string;
  data: unknown;
}

/**
 * Allows one process for each user-data folder. A later one writes its arguments into a file, since Electron's function returns
 * at once, and `onSecond` gets them in the first process.
 */
export function lockInstance(userData: string, data: unknown, onSecond: (start: Start) => void): boolean {
  const lock = join(userData, 'instance');
  const mail = join(userData, 'starts');
  mkdirSync(mail, { recursive: true });
  if (existsSync(lock) && isAlive(Number(readFileSync(lock, 'utf8')))) {
    // The system adds arguments, and puts those that begin with "--" first.
    const [program = '', ...rest] = process.argv;
    const argv = [program, '--original-process-start-time=1', ...rest.filter((one) => one.startsWith('--'))];
    argv.push(...rest.filter((one) => !one.startsWith('--')));
    const start: Start = { argv, folder: process.cwd(), data: JSON.parse(JSON.stringify(data ?? null)) };
    const letter = join(mail, `${process.pid}`);
    writeFileSync(letter, JSON.stringify(start));
    renameSync(letter, `${letter}.json`);
    return false;
  }
  writeFileSync(lock, `${process.pid}`);
  setInterval(() => {
    for (const name of readdirSync(mail).filter((each) => each.endsWith('.json'))) {
      const start = JSON.parse(readFileSync(join(mail, name), 'utf8'));
      rmSync(join(mail, name));
      onSecond(start);
    }
  }, 50).unref();
  return true;
}

function isAlive(pid: number): boolean {
  try {
    return pid !== process.pid && process.kill(pid, 0);
  } catch {
    return false;
  }
}
