/**
 * npm hands SIGTERM to a shell that ends without passing it on: only the loss of the parent tells that this program, which
 * npm has started, should end too.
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
