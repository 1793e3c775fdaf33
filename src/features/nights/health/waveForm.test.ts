/*
 * Pins the format of wave files: the exact text for a known key, the rounding and limits of
 * samples, and null for texts that can't be read.
 */
import { expect, it } from "vitest";
import { scrambleWave, unscrambleWave } from "./waveForm";

const KEY = "0123456789abcdef0123456789abcdef";

it("writes waves as earlier versions read them", () => {
  // The samples become "[2,-2,32767]", twelve signs and so 24 hex digits; the first is "[" (5b)
  // against "0" (30), which gives 6b.
  expect(scrambleWave([1.5, -2.5, 40_000], KEY)).toBe("6b031e1e061905050f0f563f");
  const long = Array.from({ length: 4000 }, (_, place) => (place % 1000) - 500);
  expect(unscrambleWave(scrambleWave(long, KEY), KEY)).toEqual(long);
  expect(unscrambleWave(scrambleWave([1.5, -2.5, Number.NaN, 40_000, -40_000], KEY), KEY)).toEqual([
    2, -2, 0, 32_767, -32_768,
  ]);
});

it.each([
  ["cut off", (text: string) => text.slice(0, -6)],
  ["with a wrong sign", (text: string) => `x${text.slice(1)}`],
  ["empty", () => ""],
  ["no list", () => "4b4d"],
])("tells a damaged wave: %s", (_name, damage) => {
  expect(unscrambleWave(damage(scrambleWave([120, -70, 470], KEY)), KEY)).toBeNull();
});

it("reads nothing with another key, and goes without a last odd digit", () => {
  const text = scrambleWave([120, -70], KEY);
  // This wave fills only nine places of the key, all digits, so upper case changes nothing there;
  // the replaced first sign does.
  expect([unscrambleWave(text, KEY.toUpperCase().replace("0", "f")), unscrambleWave(`${text}a`, KEY)]).toEqual([
    null,
    [120, -70],
  ]);
});
