export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const characters = atob(text);
  const bytes = new Uint8Array(characters.length);
  for (let i = 0; i < characters.length; i++) bytes[i] = characters.charCodeAt(i);
  return bytes;
}

export function bytesToBase64(bytes: Uint8Array | readonly number[]): string {
  let characters = "";
  for (const byte of bytes) characters += String.fromCharCode(byte & 0xff);
  return btoa(characters);
}
