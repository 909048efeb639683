import { boardStore } from '../board/board-state.ts';

/** How long the page says that a file was saved. */
const noticeTime = 5_000;

/** Downloads a file. Browsers may ask where to save it. */
export function saveFile(file: Blob, name: string): void {
  const address = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = address;
  link.download = name;
  link.click();
  // The browser reads the data after the click.
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
  boardStore.setState({ savedFile: name });
  setTimeout(
    () => boardStore.setState(({ savedFile }) => (savedFile === name ? { savedFile: undefined } : {})),
    noticeTime,
  );
}
