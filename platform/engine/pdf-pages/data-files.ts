/** Name of a font or a table that PDF documents rely on. */
export type DataFile = string;

const addresses = import.meta.glob<string>(
  [
    '../../../node_modules/pdfjs-dist/cmaps/*.bcmap',
    '../../../node_modules/pdfjs-dist/standard_fonts/*.{pfb,ttf}',
    '../../../node_modules/pdfjs-dist/wasm/*.wasm',
  ],
  { eager: true, query: '?url&no-inline', import: 'default' },
);

export async function readDataFile(name: DataFile): Promise<Uint8Array> {
  const path = Object.keys(addresses).find((each) => each.endsWith(`/${name}`));
  if (!path) throw new Error(`There is no ${name}`);
  const answer = await fetch(addresses[path]!);
  if (!answer.ok) throw new Error(`${name} can't be loaded: ${answer.status}`);
  return new Uint8Array(await answer.arrayBuffer());
}
