let isWatched = () => false;

/** While the phone watches over somebody's sleep, it doesn't ring beside him. Who watches lies above and joins here. */
export function registerNightWatch(isWatching: typeof isWatched): void {
  isWatched = isWatching;
}

export const isNightWatched = (): boolean => isWatched();
