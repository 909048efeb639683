import type { Change } from './records/index.ts';

interface Ordered {
  readonly id: string;
  readonly order: number;
}

/** Halving what lies between two orders soon ends where numbers can't be told apart. */
const closest = 1e-6;

/**
 * The orders of records that stand in a row. Where two of them leave no room for a third, all are numbered anew, by changes
 * that belong into the step that needs the room.
 */
export function roomyOrders(row: readonly Ordered[]): { orders: readonly number[]; changes: Change[] } {
  const orders = row.map(({ order }) => order);
  if (orders.every((order, at) => at === 0 || order - orders[at - 1]! >= closest)) return { orders, changes: [] };
  const first = Math.floor(orders[0]!);
  return {
    orders: row.map((_, at) => first + at),
    changes: row.map(({ id }, at) => ({ type: 'set', id, field: 'order', value: first + at })),
  };
}
