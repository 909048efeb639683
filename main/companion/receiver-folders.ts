import { homedir } from 'node:os';
import { join } from 'node:path';

/** Folders where the receiver may be installed on Windows, the most likely first. */
export function receiverFolders(): readonly string[] {
  const { LOCALAPPDATA = join(homedir(), 'AppData', 'Local'), ProgramFiles = 'C:\\Program Files' } = process.env;
  return ['corvelareceiver', 'Corvela Receiver'].flatMap((name) => [
    join(LOCALAPPDATA, 'Programs', name),
    join(ProgramFiles, name),
  ]);
}
