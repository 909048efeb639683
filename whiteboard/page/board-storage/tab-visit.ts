const key = 'visit';

/**
 * The visited board to which this tab returns when it is loaded again. Other tabs only offer that, because pupils pass
 * tablets on.
 */
export const tabVisit = {
  get id(): string | undefined {
    return sessionStorage.getItem(key) ?? undefined;
  },
  set id(id: string | undefined) {
    if (id === undefined) sessionStorage.removeItem(key);
    else sessionStorage.setItem(key, id);
  },
};
