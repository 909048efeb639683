import { spawn } from 'node:child_process';

/**
 * Runs the suite, restarts it when it asks for that, and ends with it. The log goes into a file; only messages for the
 * user are printed here. `child` is the current process.
 */
export function runSuite(program, args, options = {}) {
  const run = { child: undefined };
  const start = (given) => {
    const child = spawn(program, given, { ...options, stdio: ['ignore', 'ignore', 'pipe', 'ipc'] });
    run.child = child;
    let complaint = '';
    let next;
    child.stderr.on('data', (text) => {
      complaint = (complaint + text).slice(-4000);
    });
    child.on('message', ({ say, relaunch }) => {
      if (say) console.log(say);
      if (!relaunch) return;
      next = relaunch;
      // The suite waits for this before it ends.
      child.disconnect();
    });
    child.on('error', (error) => {
      console.error(`${program} can't be run: ${error.message}`);
      process.exit(1);
    });
    child.on('exit', (code, signal) => {
      if (next) return start(next);
      // With 2 it ends for a reason that its last line tells; anything else was not foreseen.
      if (code) console.error(code === 2 ? lastLine(complaint) : complaint.trim());
      process.exit(code ?? (signal ? 1 : 0));
    });
  };
  start(args);
  return run;
}

/** The last line of the suite itself. Lines of its browser begin with a process id. */
function lastLine(text) {
  const lines = text.trim().split('\n');
  return lines.findLast((line) => !/^\[\d+:/.test(line)) ?? '';
}
