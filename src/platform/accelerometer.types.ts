/** In units of the earth's pull. */
export interface Acceleration {
  x: number;
  y: number;
  z: number;
}
