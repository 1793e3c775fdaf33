/**
 * Draws from the browser's Web Crypto, which throws above 65,536 bytes, or 16,384 numbers.
 */
export const secureRandom = (count: number): Uint32Array => crypto.getRandomValues(new Uint32Array(count));
