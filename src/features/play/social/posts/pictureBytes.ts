export interface Picture {
  bytes: Uint8Array;
  /** Undefined for a form that isn't known here: the bytes may still tell everything. */
  mimeType?: string;
}

/**
 * A photo without what it tells of its making: the place, the camera, the minute. Only how it is to be turned stays, since
 * some phones leave the turning to whoever shows it. A picker's own word on the type is that of the file it copied from.
 */
export function withoutOrigin(bytes: Uint8Array): Picture {
  if (bytes[0] === 0xff && bytes[1] === 0xd8) return { bytes: cleanJpeg(bytes), mimeType: "image/jpeg" };
  if (textAt(bytes, 1, 3) === "PNG") return { bytes: cleanPng(bytes), mimeType: "image/png" };
  if (textAt(bytes, 0) === "RIFF" && textAt(bytes, 8) === "WEBP") {
    return { bytes: cleanWebp(bytes), mimeType: "image/webp" };
  }
  if (textAt(bytes, 0) === "GIF8") return { bytes: cleanGif(bytes), mimeType: "image/gif" };
  return { bytes };
}

const textAt = (bytes: Uint8Array, at: number, length = 4) => String.fromCharCode(...bytes.subarray(at, at + length));
const viewOf = ({ buffer, byteOffset, byteLength }: Uint8Array) => new DataView(buffer, byteOffset, byteLength);

function join(parts: readonly Uint8Array[]): Uint8Array {
  const joined = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const part of parts) {
    joined.set(part, at);
    at += part.length;
  }
  return joined;
}

const APP1 = 0xe1;
const APP2 = 0xe2;
const APP14 = 0xee;
const COMMENT = 0xfe;
const SCAN = 0xda;
const ORIENTATION = 0x0112;

/** Of the segments that pictures carry along only colours are needed to show them. */
function isNeeded(type: number, segment: Uint8Array): boolean {
  if (type === APP2) return textAt(segment, 4, 11) === "ICC_PROFILE";
  return (type <= 0xe0 || type > 0xef || type === APP14) && type !== COMMENT;
}

/** 1 for an upright picture. */
function readOrientation(exif: Uint8Array): number {
  if (textAt(exif, 4) !== "Exif" || exif.length < 20) return 1;
  const tiff = viewOf(exif.subarray(10));
  const isLittle = tiff.getUint16(0) === 0x4949;
  const start = tiff.getUint32(4, isLittle);
  if (start + 2 > tiff.byteLength) return 1;
  const count = tiff.getUint16(start, isLittle);
  for (let entry = start + 2; entry < start + 2 + 12 * count && entry + 12 <= tiff.byteLength; entry += 12) {
    if (tiff.getUint16(entry, isLittle) === ORIENTATION) return tiff.getUint16(entry + 8, isLittle);
  }
  return 1;
}

// biome-ignore format: a head, and one entry
const turned = (orientation: number) => new Uint8Array([
  0xff, APP1, 0, 34, 0x45, 0x78, 0x69, 0x66, 0, 0, 0x4d, 0x4d, 0, 42, 0, 0, 0, 8,
  0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0,
]);

function cleanJpeg(bytes: Uint8Array): Uint8Array {
  const view = viewOf(bytes);
  const parts = [bytes.subarray(0, 2)];
  let orientation = 1;
  let at = 2;
  while (at + 4 <= bytes.length && bytes[at] === 0xff && bytes[at + 1] !== SCAN) {
    const type = bytes[at + 1] ?? 0;
    if (type === 0xff) {
      // A byte that only fills up, as some cameras write it.
      at += 1;
      continue;
    }
    const end = at + 2 + view.getUint16(at + 2);
    const segment = bytes.subarray(at, end);
    if (isNeeded(type, segment)) parts.push(segment);
    else if (type === APP1 && orientation === 1) orientation = readOrientation(segment);
    at = end;
  }
  if (orientation > 1 && orientation <= 8) parts.splice(1, 0, turned(orientation));
  return join([...parts, bytes.subarray(at, endOfJpeg(bytes, at))]);
}

/** Some cameras hang a film or a second picture, with a place of its own, behind the first. */
function endOfJpeg(bytes: Uint8Array, from: number): number {
  for (let at = bytes.indexOf(0xff, from); at >= 0; at = bytes.indexOf(0xff, at + 1)) {
    if (bytes[at + 1] === 0xd9) return at + 2;
  }
  return bytes.length;
}

const PNG_NOTES = ["eXIf", "tEXt", "zTXt", "iTXt", "tIME"];

function cleanPng(bytes: Uint8Array): Uint8Array {
  const view = viewOf(bytes);
  const parts = [bytes.subarray(0, 8)];
  for (let at = 8; at + 12 <= bytes.length; ) {
    const end = at + 12 + view.getUint32(at);
    if (!PNG_NOTES.includes(textAt(bytes, at + 4))) parts.push(bytes.subarray(at, end));
    at = end;
  }
  return join(parts);
}

const WEBP_NOTES = ["EXIF", "XMP "];
const WEBP_NOTE_FLAGS = 0x0c;

function cleanWebp(bytes: Uint8Array): Uint8Array {
  const view = viewOf(bytes);
  const parts = [bytes.slice(0, 12)];
  for (let at = 12; at + 8 <= bytes.length; ) {
    const size = view.getUint32(at + 4, true);
    const end = at + 8 + size + (size % 2);
    const name = textAt(bytes, at);
    const chunk = bytes.slice(at, end);
    if (name === "VP8X") chunk[8] = (chunk[8] ?? 0) & ~WEBP_NOTE_FLAGS;
    if (!WEBP_NOTES.includes(name)) parts.push(chunk);
    at = end;
  }
  const clean = join(parts);
  viewOf(clean).setUint32(4, clean.length - 8, true);
  return clean;
}

const EXTENSION = 0x21;
const GIF_PICTURE = 0x2c;
const GIF_COMMENT = 0xfe;
const GIF_APPLICATION = 0xff;

/** The colours that follow a picture's head, by the head's flags. */
const coloursOf = (flags = 0) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);

/** The application's notes are places and cameras too, but for how often a film begins anew. */
const isGifNote = (type: number | undefined, block: Uint8Array) =>
  type === GIF_COMMENT || (type === GIF_APPLICATION && textAt(block, 3, 8) !== "NETSCAPE");

function cleanGif(bytes: Uint8Array): Uint8Array {
  let at = 13 + coloursOf(bytes[10]);
  const parts = [bytes.subarray(0, at)];
  while (bytes[at] === EXTENSION || bytes[at] === GIF_PICTURE) {
    const start = at;
    at += bytes[at] === EXTENSION ? 2 : 11 + coloursOf(bytes[at + 9]);
    // Blocks of up to 255 bytes, and an empty one.
    while (bytes[at]) at += 1 + (bytes[at] ?? 0);
    at += 1;
    const block = bytes.subarray(start, at);
    if (block[0] === GIF_PICTURE || !isGifNote(block[1], block)) parts.push(block);
  }
  return join([...parts, new Uint8Array([0x3b])]);
}
