/** Keeps the process running after an uncaught error: Node.js would end it, in the middle of a lesson. */
export function logUncaughtErrors(): void {
  process.off('uncaughtException', logFailure).on('uncaughtException', logFailure);
}

/** Also logs unhandled rejections. */
function logFailure(error: unknown): void {
  console.error('Something failed where nobody expected it:', error);
}
