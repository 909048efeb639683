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
  /** The stored layout could not be read, so what is shown in its place is not the teacher's own. */
  failed: boolean;
}

/** The layout that is stored under a key, the teacher's e-mail address. Without one nothing is read or written. */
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

  /** One after another, each from what is stored at its turn. */
  const saveLayout = (layout: MenuLayout) => {
    if (key === undefined) return;
    const isStandIn = current?.failed === true;
    saves.current = saves.current.then(async () => {
      try {
        const document = await readMenuLayoutDocument();
        const own = isStandIn ? layoutOf(document, key) : undefined;
        // The teacher moved a tool of the default layout because her own could not be read before. Now it can.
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
