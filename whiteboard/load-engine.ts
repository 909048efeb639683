import { createWhiteboardEngine, type Engine } from '#platform/engine';

/**
 * Loads the engine: the build with threads if the page's address asks for it and memory can be shared. Here both names
 * lead to the same engine, which draws on a 2D canvas and wouldn't gain from threads.
 */
export function loadWhiteboardEngine(address = location.search): Promise<Engine> {
  const threads =
    canShareMemory() && address.includes('forceMultiThreaded') && !address.includes('forceSingleThreaded');
  console.warn(`Using ${threads ? 'Multi' : 'Single'}-Threaded Dorideruzu WASM Engine`);
  return factories[threads ? 'whiteboard-sdk-web-mt' : 'whiteboard-sdk-web-st']();
}

const factories = {
  'whiteboard-sdk-web-st': createWhiteboardEngine,
  'whiteboard-sdk-web-mt': createWhiteboardEngine,
};

function canShareMemory(): boolean {
  try {
    return new SharedArrayBuffer(1024).byteLength > 0;
  } catch {
    return false;
  }
}
