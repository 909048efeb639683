/**
 * Ends a program that npm has started together with npm. npm sends SIGTERM only to a shell, which doesn't pass it on,
 * so the program has to notice that its parent process is gone.
 */
export function followParent(end) {
  if (!process.env.npm_lifecycle_event) return;
  const parent = process.ppid;
  const watch = setInterval(() => {
    if (process.ppid === parent) return;
    clearInterval(watch);
    end();
  }, 500);
}
