/** A hand that draws meanwhile waits no longer than one piece takes. */
const pieceLength = 2 ** 20;

/** The bytes of a file that may be larger than the memory, piece by piece. All but the last are as long. */
export async function* piecesOf(file: Blob): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  for (let at = 0; at < file.size; at += pieceLength) yield bytesOf(file.slice(at, at + pieceLength));
}

export async function bytesOf(file: Blob): Promise<Uint8Array<ArrayBuffer>> {
  return new Uint8Array(await file.arrayBuffer());
}
