import type { KeptBoard, OwnBoard } from './journal.ts';
import type { Version } from './version.ts';

/** Returns the id of the replica that this browser changes. */
export const replicaOf = ({ replica, id }: Pick<KeptBoard, 'id' | 'replica'>) => replica ?? id;

/**
 * Makes the boards of a copied store replicas of their own. On the other computer, or in the newer state that a backup has
 * replaced, the old ids stand for other changes. Changes that the cloud already had when the store was copied are the same
 * in both, and keep the old id.
 */
export function renewReplicas(boards: readonly OwnBoard[]): OwnBoard[] {
  const own = boards.filter(({ isVisit }) => !isVisit);
  const replicas = new Map(
    own.map((board) => {
      const replica = replicaOf(board);
      const common = Math.max(0, ...own.map(({ uploaded }) => uploaded?.[replica] ?? 0));
      return [replica, { common, next: crypto.randomUUID() as string }];
    }),
  );
  const renewed = (version: Version): Version =>
    Object.fromEntries(
      Object.entries(version).flatMap(([replica, time]) => {
        const { common, next } = replicas.get(replica) ?? { common: time, next: replica };
        return time > common
          ? [
              [replica, common],
              [next, time],
            ]
          : [[replica, time]];
      }),
    );
  return own.map((board) => ({
    ...board,
    replica: replicas.get(replicaOf(board))!.next,
    version: renewed(board.version),
  }));
}

/** Makes a board in memory the replica that it has become in the store since it was read. */
export function withReplicaOf(stored: KeptBoard, board: KeptBoard): KeptBoard {
  const [before, replica] = [replicaOf(board), replicaOf(stored)];
  if (before === replica) return board;
  const { [before]: time = 0 } = board.version;
  const isStored = [before, replica].some((each) => (stored.version[each] ?? 0) >= time);
  return { ...board, replica, version: isStored ? stored.version : { ...stored.version, [replica]: time } };
}
