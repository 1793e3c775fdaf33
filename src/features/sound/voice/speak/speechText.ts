/** How the companion's name is written for synthesisers, which would spell the Latin letters. */
const SPOKEN_NAME = "维尔莫";

export const TTS_TARGET_CHARS = 1500;
export const TTS_HARD_LIMIT_CHARS = 1800;
const EARLIEST_CUT = 900;

/** Where a text may be cut, the best places first. */
const LINE_BREAK = "\n";
const SENTENCE_ENDS = "。！？!?；;…";
const PAUSES = "，、,：:";
const SPACE = " ";
const BOUNDARIES = [LINE_BREAK, SENTENCE_ENDS, PAUSES, SPACE];
const NATIVE_BOUNDARIES = [SENTENCE_ENDS, PAUSES, SPACE];

/** Takes away what only the eye needs. */
export function stripMarkdownForTts(text: string): string {
  return text
    .replace(/```(?:[a-zA-Z0-9_-]+\r?\n)?([\s\S]*?)```/g, "$1")
    .replace(/`([^`]+)`/g, "$1")
    .replace(/\[([^\]]+)\]\([^)]*\)/g, "$1")
    .replace(/^[ \t]{0,3}#{1,6}[ \t]+/gm, "")
    .replace(/^[ \t]{0,3}>[ \t]?/gm, "")
    .replace(/[*_~]/g, "")
    .replace(/[\u{1F300}-\u{1FAFF}\u{2600}-\u{27BF}]|\uFE0F|\u200D/gu, "")
    .replace(/[•·]/g, "，")
    .replace(/\.{3,}|…+/g, "……")
    .replace(/[ \t]+/g, " ")
    .replace(/\n{3,}/g, "\n\n")
    .trim();
}

/** A text as a synthesiser reads it right. */
export function normalizeTextForTts(text: string): string {
  return stripMarkdownForTts(text)
    .replaceAll("Velmo", SPOKEN_NAME)
    .replace(/\bREM\b/g, "R E M")
    .replace(/(?<![\d.])100%/g, "百分之百")
    .replace(/(\d+)h(\d+)m(?![a-z])/g, "$1小时$2分钟")
    .split("\n")
    .map((line) => line.trim())
    .join("\n")
    .replace(/\n{3,}/g, "\n\n")
    .trim();
}

/** A text as a synthesiser reads it right, on one line. */
export const sanitizeForSpeech = (text: string): string => normalizeTextForTts(text).replace(/\s*\n\s*/g, " ");

/** A cut without a boundary must not part the two halves of one sign. */
function hardCut(text: string, cut: number): number {
  const code = text.charCodeAt(cut - 1);
  return code >= 0xd800 && code < 0xdc00 ? cut - 1 : cut;
}

/** Just after the boundary nearest to the preferred length; the earlier one of two equally near. */
function findChunkCut(text: string, start: number): number {
  const target = start + TTS_TARGET_CHARS;
  const end = start + TTS_HARD_LIMIT_CHARS;
  for (const signs of BOUNDARIES) {
    let best: number | undefined;
    for (let cut = start + EARLIEST_CUT + 1; cut <= end; cut++) {
      const isNearer = best === undefined || Math.abs(cut - target) < Math.abs(best - target);
      if (isNearer && signs.includes(text.charAt(cut - 1))) best = cut;
    }
    if (best !== undefined) return best;
  }
  return hardCut(text, end);
}

function findNativeCut(text: string, start: number, longest: number): number {
  const end = start + longest;
  const floor = start + Math.floor(0.45 * longest);
  for (const signs of NATIVE_BOUNDARIES) {
    for (let index = end - 1; index > floor; index--) if (signs.includes(text.charAt(index))) return index + 1;
  }
  return hardCut(text, end);
}

function cutText(text: string, longest: number, findCut: (start: number) => number): string[] {
  const pieces: string[] = [];
  let start = 0;
  while (text.length - start > longest) {
    const cut = findCut(start);
    pieces.push(text.slice(start, cut).trim());
    start = cut;
    while (text.charAt(start) === LINE_BREAK || text.charAt(start) === SPACE) start += 1;
  }
  pieces.push(text.slice(start).trim());
  return pieces.filter(Boolean);
}

/** Chunks for the cloud voice. */
export function splitTextForTts(text: string): string[] {
  const clean = normalizeTextForTts(text);
  return cutText(clean, TTS_HARD_LIMIT_CHARS, (start) => findChunkCut(clean, start));
}

/** Pieces for the phone's own voice, which takes only short texts. */
export function splitForNativeSpeech(text: string, longest = 180): string[] {
  const clean = sanitizeForSpeech(text);
  return cutText(clean, longest, (start) => findNativeCut(clean, start, longest));
}
