import type { KeptBoard, OwnBoard } from './journal.ts';
import type { Version } from './version.ts';

/** The name under which changes of a board count that are made in this browser. */
export const placeOf = ({ place, id }: Pick<KeptBoard, 'id' | 'place'>) => place ?? id;

/**
 * Gives the boards of a copied store new places. On the other computer, or in the newer state that a backup has replaced,
 * the old places stand for other changes. Changes that the cloud already had when the store was copied are the same in
 * both, and keep their place.
 */
export function renewPlaces(boards: readonly OwnBoard[]): OwnBoard[] {
  const own = boards.filter(({ isVisit }) => !isVisit);
  const places = new Map(
    own.map((board) => {
      const place = placeOf(board);
      const common = Math.max(0, ...own.map(({ uploaded }) => uploaded?.[place] ?? 0));
      return [place, { common, next: crypto.randomUUID() as string }];
    }),
  );
  const renewed = (version: Version): Version =>
    Object.fromEntries(
      Object.entries(version).flatMap(([place, time]) => {
        const { common, next } = places.get(place) ?? { common: time, next: place };
        return time > common
          ? [
              [place, common],
              [next, time],
            ]
          : [[place, time]];
      }),
    );
  return own.map((board) => ({ ...board, place: places.get(placeOf(board))!.next, version: renewed(board.version) }));
}

/** Gives a board in memory the place that it has got in the store since it was read. */
export function withPlaceOf(stored: KeptBoard, board: KeptBoard): KeptBoard {
  const [before, place] = [placeOf(board), placeOf(stored)];
  if (before === place) return board;
  const { [before]: time = 0 } = board.version;
  const isStored = [before, place].some((each) => (stored.version[each] ?? 0) >= time);
  return { ...board, place, version: isStored ? stored.version : { ...stored.version, [place]: time } };
}
