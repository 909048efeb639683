/** Returns the position that a key selects, or undefined. `current` is -1 if none is selected yet. */
export function selectedByKey(key: string, current: number, count: number): number | undefined {
  const to = target(key, current, count);
  return to !== undefined && to >= 0 && to < count ? to : undefined;
}

function target(key: string, current: number, count: number): number | undefined {
  switch (key) {
    case 'Home':
      return 0;
    case 'End':
      return count - 1;
    case 'ArrowRight':
    case 'Right':
    case 'ArrowUp':
    case 'Up':
      return current + 1;
    case 'ArrowLeft':
    case 'Left':
    case 'ArrowDown':
    case 'Down':
      return current - 1;
  }
}
