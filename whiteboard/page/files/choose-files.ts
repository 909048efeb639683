/** The dialog doesn't know the endings that cameras use. */
export const videoTypes = ['video/*', '.mts', '.m2ts', '.mkv'];

/**
 * Lets the teacher choose among the files on her computer. `types` are MIME types and endings. Answers none when she closes
 * the dialog. Browsers open it only right after she has pressed something.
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
