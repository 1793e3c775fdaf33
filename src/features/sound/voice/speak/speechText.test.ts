/*
 * Pins down how written text becomes speakable text and where it is cut, mostly by the lengths of
 * the resulting pieces. Synthetic texts with boundary signs at chosen indexes drive the two
 * splitters and the speech plan, so each expected length can be worked out from an index. The
 * later cases compare cache keys and fingerprints as exact strings, because a sound stored under
 * one spelling has to be found again under the same one.
 */
import { describe, expect, it } from "vitest";
import { buildSpeechPlan, buildTtsCacheFingerprint, storySegmentCacheKey, textDigestForTts } from "./speechPlan";
import { normalizeTextForTts, sanitizeForSpeech, splitForNativeSpeech, splitTextForTts } from "./speechText";

/**
 * Lengths are UTF-16 units, the same measure the splitters cut by, so a sign outside the basic
 * plane counts as two.
 */
const lengths = (pieces: readonly (string | { text: string })[]) =>
  pieces.map((piece) => (typeof piece === "string" ? piece : piece.text).length);

/** A text without a boundary but these signs at these places. */
function textWith(length: number, signs: Record<number, string> = {}): string {
  // The filler is no boundary sign, so a cut next to it can come only from the hard limit. Each
  // given sign should be one unit long, or the indexes after it would shift.
  return Array.from({ length }, (_, index) => signs[index] ?? "字").join("");
}

it.each([
  ["# 晚安\n> 睡前**三件事**", "晚安\n睡前三件事"],
  ["```ts\nlet a\n``` `b` [这里](http://x.y)", "let a\nb 这里"],
  ["• 喝水 · 关灯", "， 喝水 ， 关灯"],
  ["嗯..... 好…", "嗯…… 好……"],
  ["你的 REM 和 REMS", "你的 R E M 和 REMS"],
  ["睡了7h30m，100%放松，1100%不是", "睡了7小时30分钟，百分之百放松，1100%不是"],
  ["一\n\n\n\n 二 \n三", "一\n\n二\n三"],
  ["❤️ 🛡️👨‍👩‍👧 ✨", ""],
  [" ** __ ", ""],
])("says %j as %j", (written, spoken) => {
  expect(normalizeTextForTts(written)).toBe(spoken);
});

it("speaks the companion's name and keeps to one line for the phone's voice", () => {
  expect(sanitizeForSpeech("我是Velmo\n\n 晚安")).toMatch(/^我是[^a-zA-Z]+ 晚安$/);
});

describe("chunks for the cloud voice", () => {
  // A sign at index i allows a cut at i + 1, and cuts from 901 to 1800 are considered. Thus index
  // 899 is too early and falls back to 1800, while 900 gives 901. Cuts 1490 and 1510 both lie 10
  // from the preferred 1500, and the earlier one wins. The line break at 950 is trimmed from its
  // piece, hence 950 + 1049.
  it.each([
    ["the longest whole", 1800, {}, [1800]],
    ["no boundary", 4000, {}, [1800, 1800, 400]],
    ["a boundary too early", 1801, { 899: "。" }, [1800, 1]],
    ["the first and last places to cut", 1801, { 900: "。" }, [901, 900]],
    ["", 1801, { 1799: "。" }, [1800, 1]],
    ["the earlier of two equally near", 2000, { 1489: "。", 1509: "。" }, [1490, 510]],
    ["a line break before a nearer full stop", 2000, { 950: "\n", 1499: "。" }, [950, 1049]],
    ["an ellipsis before a comma", 2000, { 1000: "…", 1499: "，" }, [1002, 999]],
  ])("%s", (_, length, signs, expected) => {
    expect(lengths(splitTextForTts(textWith(length, signs)))).toEqual(expected);
  });

  it("never parts the halves of one sign", () => {
    // One unit followed by pairs puts the first half of a pair at index 1799, so the hard cut at
    // 1800 has to step back to 1799.
    const pieces = splitTextForTts(`字${"𠮷".repeat(1000)}`);
    expect(pieces.join("")).toBe(`字${"𠮷".repeat(1000)}`);
    // Fails for half a sign.
    expect(() => pieces.map(encodeURIComponent)).not.toThrow();
  });
});

// With 180 as the limit, a boundary counts from index 82 on, since it must lie above floor(0.45 *
// 180) = 81. Unlike the cloud chunks, the last fitting sign of a kind wins, not the one nearest to
// a preferred length.
it.each([
  ["no boundary", 181, {}, [180, 1]],
  ["a sentence that ends too early", 181, { 81: "。" }, [180, 1]],
  ["the last sentence before a later comma", 200, { 82: "。", 150: "，" }, [83, 117]],
  ["the last of several", 200, { 100: "，", 120: "，" }, [121, 79]],
])("pieces for the phone's voice: %s", (_, length, signs, expected) => {
  expect(lengths(splitForNativeSpeech(textWith(length, signs)))).toEqual(expected);
});

describe("the plan", () => {
  it.each([
    ["short enough", 220, { 150: "。" }, [220]],
    ["its first sentence is heard first", 221, { 99: "。", 100: "。" }, [101, 120]],
    ["the last place for the first cut", 300, { 219: "\n" }, [220, 80]],
    ["too late", 300, { 220: "。" }, [300]],
    ["an ellipsis is no end", 300, { 120: "…" }, [301]],
  ])("of a chat reply: %s", (_, length, signs, expected) => {
    // The lone ellipsis is doubled by the normalising, which is why 300 signs come out as 301.
    expect(lengths(buildSpeechPlan([textWith(length, signs)], "chat", "chat_42", false))).toEqual(expected);
  });

  it("names chunks so that what is made ahead is found again", () => {
    const reply = textWith(300, { 120: "。" });
    const keys = (...plan: Parameters<typeof buildSpeechPlan>) =>
      buildSpeechPlan(...plan).map(({ cacheKey, lastInSegment }) => cacheKey + (lastInSegment ? "." : ""));
    expect(keys([reply], "chat", "chat_42", false)).toEqual(["chat_42_part_1_of_2", "chat_42_part_2_of_2."]);
    expect(keys([reply], "bedtime", "chat_42", false)).toEqual(["chat_42."]);
    // The second text is empty once its emoji is gone and yields no chunk, yet the third keeps
    // number 3: segments are numbered by their place in the input.
    expect(keys(["一", "❤️", textWith(1801)], "bedtime", "story_7", true)).toEqual([
      "story_7_segment_1.",
      "story_7_segment_3_part_1_of_2",
      "story_7_segment_3_part_2_of_2.",
    ]);
    expect(storySegmentCacheKey("story_7", 2)).toBe("story_7_segment_3");
  });
});

describe("what names a sound", () => {
  it("is the same for texts that sound alike", () => {
    expect(textDigestForTts("abc")).toBe("1a47e90b58756287");
    expect(textDigestForTts("**a  b** c~")).toBe(textDigestForTts("a b c"));
  });

  it("changes with the listener, voice, scene, speed and profile", () => {
    const parts = { text: "晚安", voiceStyleId: "gentle_companion", scene: "chat", speed: 0.9 } as const;
    const digest = textDigestForTts("晚安");
    // The base key is cut to 72 characters after its signs are replaced: "a_b_" and 68 of the 80
    // letters.
    expect(buildTtsCacheFingerprint({ ...parts, baseKey: `a/b:${"c".repeat(80)}`, promptVersion: "v.2" })).toBe(
      `tts_v4_local_a_b_${"c".repeat(68)}_gentle_companion_chat_0.90_v_2_${digest}`,
    );
    expect(buildTtsCacheFingerprint({ ...parts, namespace: "user:1" })).toBe(
      `tts_v4_${textDigestForTts("user:1")}_speech_gentle_companion_chat_0.90_voice-profile-v2-preset-only_${digest}`,
    );
  });
});
