/**
 * The faces Velmo can wear, shared by its animated and its still version.
 */
export type CharacterExpression = "awake" | "happy" | "sleeping" | "blink" | "peeking" | "tired";
