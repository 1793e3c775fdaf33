/** As many characters as one call may be given on every engine. */
const CHUNK = 8192;

/** Throws on a text that is no Base64. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const characters = atob(text);
  const bytes = new Uint8Array(characters.length);
  for (let i = 0; i < characters.length; i++) bytes[i] = characters.charCodeAt(i);
  return bytes;
}

/** Numbers beyond a byte count modulo 256. */
export function bytesToBase64(numbers: Uint8Array | readonly number[]): string {
  const bytes = numbers instanceof Uint8Array ? numbers : Uint8Array.from(numbers);
  let characters = "";
  for (let i = 0; i < bytes.length; i += CHUNK) {
    characters += String.fromCharCode(...bytes.subarray(i, i + CHUNK));
  }
  return btoa(characters);
}
