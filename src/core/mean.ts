/** NaN for an empty list: whoever may have one says what that means there. */
export const mean = (values: readonly number[]): number =>
  values.reduce((sum, value) => sum + value, 0) / values.length;
