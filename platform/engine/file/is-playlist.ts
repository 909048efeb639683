/**
 * Whether a file is a playlist, whatever its name and type say. Browsers play it like a video, and fetch what it lists
 * from any address: its author would learn who has the board open.
 */
export async function isPlaylist(file: Blob): Promise<boolean> {
  const start = await file.slice(0, 64).text();
  return start.trimStart().startsWith('#EXTM3U');
}
