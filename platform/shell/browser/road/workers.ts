import { shellPath } from '#platform/shell/wire';

/** Pages that are files have no workers of this kind. */
export function refuseWorkers(): void {
  if (!navigator.serviceWorker) return;
  ServiceWorkerContainer.prototype.register = () =>
    Promise.reject(new TypeError('Failed to register a ServiceWorker: a file can’t have one'));
}

/** A page from outside sees its own worker only. When the browser has lost the shell's, the next load starts it again. */
export function hideWorker(): void {
  const container = navigator.serviceWorker;
  if (!container) return;
  const isShells = (worker: ServiceWorker | null | undefined) =>
    worker ? new URL(worker.scriptURL).pathname.startsWith(shellPath) : false;
  const { controller } = container;
  if (!controller) {
    const writeCookie = Object.getOwnPropertyDescriptor(Document.prototype, 'cookie')?.set;
    writeCookie?.call(document, 'tessaro-worker=; path=/; max-age=0');
  }
  const own = Object.getOwnPropertyDescriptor(ServiceWorkerContainer.prototype, 'controller')?.get;
  Object.defineProperty(container, 'controller', {
    configurable: true,
    get: () => {
      const current: ServiceWorker | null = own?.call(container);
      return isShells(current) ? null : current;
    },
  });
  const { getRegistration, getRegistrations } = container;
  const visible = (one: ServiceWorkerRegistration | undefined) =>
    one && isShells(one.active ?? one.waiting ?? one.installing) ? undefined : one;
  container.getRegistration = async (scope) => visible(await getRegistration.call(container, scope));
  container.getRegistrations = async () => (await getRegistrations.call(container)).filter(visible);
}
