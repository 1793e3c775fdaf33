/*
 * Checks both Base64 directions against Node's Buffer and at the edges of the input.
 */
import { expect, it } from "vitest";
import { base64ToBytes, bytesToBase64 } from "./base64";

// The lengths surround the 8192-byte chunk: 8193 needs a second one, and 100,000 needs thirteen.
it.each([0, 1, 8191, 8192, 8193, 100_000])("gives %i bytes back as they were", (length) => {
  const bytes = Uint8Array.from({ length }, (_, index) => index * 7);
  expect(Buffer.compare(base64ToBytes(bytesToBase64(bytes)), bytes)).toBe(0);
  expect(bytesToBase64(bytes)).toBe(Buffer.from(bytes).toString("base64"));
});

it("takes each number as one byte, and refuses what is no Base64", () => {
  // 256 wraps to 0 and 257 to 1.
  expect(bytesToBase64([256, 257])).toBe("AAE=");
  expect(() => base64ToBytes("夜")).toThrow();
});
