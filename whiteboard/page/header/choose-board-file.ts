export const boardEnding = '.zenthra';

/** Lets the teacher choose a board among the files on her computer. */
export function chooseBoardFile(chosen: (file: File) => void): void {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = boardEnding;
  input.addEventListener('change', () => input.files?.[0] && chosen(input.files[0]));
  input.click();
}
