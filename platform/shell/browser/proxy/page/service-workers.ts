import { shellPath } from '#platform/shell/wire';

/** Refuses service workers, as for pages that are files. */
export function refuseWorkers(): void {
  if (!navigator.serviceWorker) return;
  ServiceWorkerContainer.prototype.register = () =>
    Promise.reject(new TypeError('Failed to register a ServiceWorker: a file can’t have one'));
}

/**
 * Hides the shell's service worker from a page from outside. If the browser has lost that worker, the next load starts
 * it again.
 */
export function hideWorker(): void {
  const container = navigator.serviceWorker;
  if (!container) return;
  const { controller, ready, getRegistration, getRegistrations } = container;
  if (!controller) {
    const writeCookie = Object.getOwnPropertyDescriptor(Document.prototype, 'cookie')?.set;
    writeCookie?.call(document, 'tessaro-worker=; path=/; max-age=0');
  }
  const readController = Object.getOwnPropertyDescriptor(ServiceWorkerContainer.prototype, 'controller')?.get;
  Object.defineProperty(container, 'controller', {
    configurable: true,
    get: () => ownWorker(readController?.call(container)),
  });
  Object.defineProperty(container, 'ready', { configurable: true, value: ready.then(whenOwnIsActive) });
  container.getRegistration = async (scope) => {
    const registration = await getRegistration.call(container, scope);
    return registration && hasOwnWorker(registration) ? registration : undefined;
  };
  container.getRegistrations = async () => (await getRegistrations.call(container)).filter(hasOwnWorker);
}

function ownWorker(worker: ServiceWorker | null): ServiceWorker | null {
  return worker && !new URL(worker.scriptURL).pathname.startsWith(shellPath) ? worker : null;
}

function hasOwnWorker({ installing, waiting, active }: ServiceWorkerRegistration): boolean {
  return [installing, waiting, active].some(ownWorker);
}

/** Resolves when the page's own worker is active. Never resolves if it has none, as in any browser. */
function whenOwnIsActive(registration: ServiceWorkerRegistration): Promise<ServiceWorkerRegistration> {
  return new Promise((resolve) => {
    const check = () => {
      const next = registration.installing ?? registration.waiting;
      if (ownWorker(registration.active)) resolve(registration);
      else if (next) next.addEventListener('statechange', check, { once: true });
      else registration.addEventListener('updatefound', check, { once: true });
    };
    check();
  });
}
