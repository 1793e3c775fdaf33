/** Lines that hold something, one under the other. */
export const joinLines = (lines: readonly (string | number | false | null | undefined)[], between = "\n"): string =>
  lines.filter(Boolean).join(between);
