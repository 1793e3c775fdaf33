/** What a phone tells of the keyboard that stands. */
export interface KeyboardPlace {
  height: number;
  /** Its top edge on the screen. */
  screenY: number;
}

/**
 * How much of the screen's lower end lies under the keyboard. Android's `height` leaves out the system's own bar, which
 * the app draws under as well; an iPhone that fades its keyboard in may tell no place.
 */
export const coveredHeight = ({ height, screenY }: KeyboardPlace, screenHeight: number): number =>
  screenY > 0 ? Math.max(0, screenHeight - screenY) : height;
