import { asListOf, asNumber, parseJson } from "@/core/read";
import { twoDigits } from "@/core/time";

const [LOWEST, HIGHEST] = [-32_768, 32_767];

const toSample = (value: number): number => Math.min(HIGHEST, Math.max(LOWEST, Math.round(value))) || 0;
const mask = (code: number, key: string, place: number): number => (code ^ key.charCodeAt(place % key.length)) & 0xff;

/** The text of a wave file, which says nothing without the key. */
export function scrambleWave(samples: readonly number[], key: string): string {
  const text = JSON.stringify(samples.map(toSample));
  const codes = Array.from(text, (sign, place) => mask(sign.charCodeAt(0), key, place));
  return codes.map((code) => twoDigits(code.toString(16))).join("");
}

/** Null for a damaged text, and for one that was written with another key. */
export function unscrambleWave(text: string, key: string): number[] | null {
  const codes = Array.from({ length: Math.floor(text.length / 2) }, (_, place) =>
    mask(Number.parseInt(text.slice(2 * place, 2 * place + 2), 16), key, place),
  );
  return asListOf(parseJson(codes.map((code) => String.fromCharCode(code)).join("")), asNumber) ?? null;
}
