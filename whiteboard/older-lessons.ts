import type { Display, Engine } from '#platform/engine';

const olderEnding = '.plexio';
const readableEnding = '.kdx';

async function loadPlexioConverter() {
  const { LessonConverter } = await import('#platform/engine/lessons');
  return new LessonConverter();
}

/** Converts a lesson of the older program into a form that engines can read. Returns any other file unchanged. */
export async function convertLegacyLessonIfNeeded(file: File): Promise<File> {
  if (!file.name.toLowerCase().endsWith(olderEnding)) return file;
  const converter = await loadPlexioConverter();
  const stem = file.name.slice(0, -olderEnding.length);
  const [input, output] = [freshPath(stem + olderEnding), freshPath(stem + readableEnding)];
  try {
    converter.FS.writeFile(input, new Uint8Array(await file.arrayBuffer()));
    if (converter.convertPlexioToKdx('', input, output) !== 0) {
      throw new Error('Cannot convert .plexio file, conversion failed.');
    }
    return new File([converter.FS.readFile(output)], stem + readableEnding);
  } finally {
    converter.FS.unlink(input);
    converter.FS.unlink(output);
  }
}

/**
 * Converts any file that can be put on a board into a project file. An older lesson becomes a `.kdx` file if that
 * extension is requested.
 */
export async function convertFileToProjectFormat(
  engine: Engine,
  file: File,
  display: Display,
  extension = '.zenthra',
): Promise<File> {
  const source = await convertLegacyLessonIfNeeded(file);
  if (source !== file && extension === readableEnding) return source;
  const [base = ''] = file.name.split('.');
  const input = freshPath(source === file ? file.name : base + readableEnding);
  let output: string | undefined;
  try {
    engine.FS.writeFile(input, new Uint8Array(await source.arrayBuffer()));
    output = await engine.convertToZenthra(input, display);
    return new File([engine.FS.readFile(output)], `${base}.zenthra`);
  } finally {
    engine.FS.unlink(input);
    if (output !== undefined) engine.FS.unlink(output);
  }
}

/** A path of its own, because two files of the same name may be converted at once. */
function freshPath(name: string): string {
  return `/tmp/${crypto.randomUUID()}/${name.replace(/[\\/]/g, '_')}`;
}
