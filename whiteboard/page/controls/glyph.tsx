import type { CSSProperties } from 'react';

/** An icon in the colour of the text around it. `mirrored` ones follow the direction of reading. */
export function Glyph({ source, mirrored = false }: { source: string; mirrored?: boolean }) {
  const style = { '--glyph': `url("${source}")` } as CSSProperties;
  return <i className={mirrored ? 'Glyph mirrored' : 'Glyph'} style={style} aria-hidden />;
}
