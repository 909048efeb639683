/** Says to other windows that this one shows a board, until `end` is called. Answers whether none of them does. */
export async function takeBoard(id: string): Promise<{ isAlone: boolean; end: () => void }> {
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  const name = `board-${id}`;
  const use = () => navigator.locks.request(name, { mode: 'shared' }, () => ended);
  const isAlone = await navigator.locks.request(name, { ifAvailable: true }, (lock) => {
    // It waits until this lock has gone, and nobody else can come in between.
    void use();
    return lock !== null;
  });
  return { isAlone, end };
}
