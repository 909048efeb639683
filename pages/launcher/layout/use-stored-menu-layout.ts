import { useEffect, useRef, useState } from 'react';
import {
  layoutOf,
  type MenuLayout,
  readMenuLayoutDocument,
  withLayout,
  writeMenuLayoutDocument,
} from './menu-layout-document.ts';

interface Loaded {
  key: string;
  layout: MenuLayout | undefined;
  /** The stored layout couldn't be read, so the default one is shown instead. */
  failed: boolean;
}

/**
 * Reads and writes the layout that is stored under a key, which is the teacher's e-mail address. Without a key, does
 * nothing.
 */
export function useStoredMenuLayout(key: string | undefined) {
  const [loaded, setLoaded] = useState<Loaded>();
  const saves = useRef(Promise.resolve());
  const current = loaded?.key === key ? loaded : undefined;

  useEffect(() => {
    setLoaded(undefined);
    if (key === undefined) return;
    let wanted = true;
    readLayout(key).then((result) => wanted && setLoaded(result));
    return () => {
      wanted = false;
    };
  }, [key]);

  /** Saves one layout after the other, and reads the stored document again each time. */
  const saveLayout = (layout: MenuLayout) => {
    if (key === undefined) return;
    const isStandIn = current?.failed === true;
    saves.current = saves.current.then(async () => {
      try {
        const document = await readMenuLayoutDocument();
        const own = isStandIn ? layoutOf(document, key) : undefined;
        // The teacher has changed the default layout because her own couldn't be read. If it can be read now, it is
        // kept and shown.
        if (!own) await writeMenuLayoutDocument(withLayout(document, key, layout));
        if (isStandIn) setLoaded((now) => (now?.key === key && now.failed ? { key, layout: own, failed: false } : now));
      } catch (error) {
        console.error('The menu layout could not be stored:', error);
      }
    });
  };

  return { savedLayout: current?.layout, loaded: current !== undefined, saveLayout };
}

async function readLayout(key: string): Promise<Loaded> {
  try {
    return { key, layout: layoutOf(await readMenuLayoutDocument(), key), failed: false };
  } catch (error) {
    console.error('The menu layout could not be read:', error);
    return { key, layout: undefined, failed: true };
  }
}
