/** The colours of whatever is seen in the middle of the night, by eyes used to the dark. */
export const NightColors = {
  background: "#05060B",
  text: "#8C8FA3",
  /** For lines and the like, never for words. */
  dim: "#4A4D5C",
  face: "#11131C",
  border: "#1C1F2B",
  ring: "#7A6A4A",
  /** For the words in the ring's light. */
  ember: "#A3906A",
} as const;
