import { joinBytes, readU32 } from "./frames";

const LONGEST = 64;
const MOST = 16;

const withoutNumber = (part: Uint8Array) => (part.length > 1 ? part.subarray(1) : part);

/** Some devices cut a frame by themselves and put its number before each part, from 0. */
export function createFragments() {
  const parts = new Map<number, Uint8Array>();

  /** The parts in order, as far as none is missing. */
  function run(): Uint8Array[] {
    const found: Uint8Array[] = [];
    for (let part = parts.get(0); part; part = parts.get(found.length)) found.push(part);
    return found;
  }

  return {
    clear: () => parts.clear(),
    /** Answers what the parts may be together. */
    add(bytes: Uint8Array): Uint8Array[] {
      const number = bytes[0] ?? MOST;
      if (bytes.length > LONGEST || number >= MOST) return [];
      parts.set(number, bytes);
      const found = run();
      const [first] = found;
      if (!first) return [];

      const countAt = (at: number): number => {
        const told = first.length >= at + 4 ? readU32(first, at) : 0;
        return told >= 1 && told <= MOST ? told : found.length;
      };
      const stripped = (count: number) => joinBytes([0], ...found.slice(0, count).map(withoutNumber));
      const raw = (count: number) => {
        const merged = new Uint8Array(count * first.length);
        for (const [place, part] of found.slice(0, count).entries()) {
          merged.set(part.subarray(0, first.length), place * first.length);
        }
        return merged;
      };
      // What stands in the place of the parts' number may be that of the whole message's frames: then all that came count.
      return [
        ...(found.length >= countAt(2) ? [stripped(countAt(2))] : []),
        ...(found.length > countAt(2) ? [stripped(found.length)] : []),
        ...(found.length >= countAt(1) ? [raw(countAt(1))] : []),
      ];
    },
  };
}
