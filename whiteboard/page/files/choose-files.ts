/** File dialogs don't count these extensions of cameras as videos. */
export const videoTypes = ['video/*', '.mts', '.m2ts', '.mkv'];

/**
 * Opens the browser's file dialog. `types` are MIME types and extensions. Returns no files if the teacher closes the
 * dialog. Browsers open it only right after a press.
 */
export function chooseFiles(types: readonly string[], isMultiple = true): Promise<readonly File[]> {
  const input = document.createElement('input');
  input.type = 'file';
  input.multiple = isMultiple;
  input.accept = types.join(',');
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]));
    input.addEventListener('cancel', () => resolve([]));
    input.click();
  });
}
