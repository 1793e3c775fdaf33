import { personaForAi } from "@/features/user/profile/personaForAi";
import type { SleepPersona } from "@/features/user/profile/types";
import { dreamDiary } from "../diary/diaryStore";
import { getImageFrequencies, getWeeklyDreamEcho, ownDreams, recentDreams } from "../diary/echo";
import { extractDreamImages, IMAGE_NAMES } from "../diary/motifs";
import type { DreamImageFrequency } from "../diary/types";
import { dreamWeatherName, getDreamWeather } from "./dreamWeather";
import { getTopImageryList, standinProfile } from "./standinStore";

const COMPANION_STYLE_HINTS: Readonly<Record<string, string>> = {
  listen: "多倾听式，像陪坐",
  comfort: "拥抱感、被接住",
  guide: "轻柔引领，不催促",
  quiet: "极简、留白多",
};
const MAIN_CONCERN_HINTS: Readonly<Record<string, string>> = {
  racing_mind: "解读偏轻、少刺激，帮用户把念头安放下来",
  onset: "少做「结论」，多给可带着入睡的意象",
  maintenance: "强调安稳与重复，避免惊悚联想",
  early_wake: "语气要「还早、还安全」",
  irregular: "用固定意象建立秩序感",
};
const MOST_NOTES = 3;

export interface DreamInterpretContext {
  personaHints: string[];
  weeklyEcho: string | null;
  topFreqs: DreamImageFrequency[];
  /** What Velmo often meets in the dreams that she dreams for the user. */
  standinImagery: string[];
  lastSideNote?: string;
  weatherLabel: string;
  rhythmHint: string;
}

export interface PersonalImageryNote {
  motif: string;
  personalNote: string;
}

/**
 * Tags are left empty so that the text alone decides. An image without a name goes by its key.
 */
const motifsOf = (text: string) =>
  extractDreamImages({ text, tags: [] }).map((key) => ({ key, motif: IMAGE_NAMES[key] ?? key }));

/**
 * An unknown companion style still gets the hint "温柔", whereas an unknown concern gives an empty
 * string, which formatContextBlock drops.
 */
function hintsOf(persona: SleepPersona): string[] {
  const { companionStyle, bedtimeMood, mainConcern } = personaForAi(persona);
  return [
    ...(companionStyle ? [`说话气质：${COMPANION_STYLE_HINTS[companionStyle] ?? "温柔"}`] : []),
    ...(bedtimeMood ? [`睡前心境：${bedtimeMood}`] : []),
    ...(mainConcern ? [MAIN_CONCERN_HINTS[mainConcern] ?? ""] : []),
  ];
}

/** What is known of somebody whose dream is to be read. */
export function buildDreamInterpretContext(text: string, sleepPersona?: SleepPersona | null): DreamInterpretContext {
  // The weekly echo and the frequencies both start from this one list, so they speak of the same
  // dreamer.
  const own = ownDreams(dreamDiary.get());
  const motifs = motifsOf(text).map(({ motif }) => motif);
  return {
    personaHints: sleepPersona ? hintsOf(sleepPersona) : [],
    weeklyEcho: getWeeklyDreamEcho(recentDreams(own)),
    topFreqs: getImageFrequencies(own),
    standinImagery: getTopImageryList(4).map(({ keyword }) => keyword),
    lastSideNote: standinProfile.get().lastSideNote,
    weatherLabel: dreamWeatherName(getDreamWeather()),
    rhythmHint: motifs.length ? `本次梦检测到意象：${motifs.join("、")}` : "本次梦意象较隐晦，从情绪入手",
  };
}

export function formatContextBlock(context: DreamInterpretContext): string {
  const { weeklyEcho, topFreqs, standinImagery, lastSideNote, weatherLabel, rhythmHint, personaHints } = context;
  const frequent = topFreqs.slice(0, 3).map(({ name, count }) => `${name}×${count}`);
  // A null echo, a length of 0 and an empty hint are all falsy and fall out in the filter below,
  // so no blank lines arise. The weather line has a fixed prefix and therefore stays.
  const lines = [
    weeklyEcho && `本周回声：${weeklyEcho}`,
    frequent.length && `高频意象：${frequent.join("、")}`,
    standinImagery.length && `Velmo夜游常遇：${standinImagery.join("、")}`,
    lastSideNote && `Velmo侧写：${lastSideNote}`,
    `梦向：${weatherLabel}`,
    rhythmHint,
    ...personaHints,
  ];
  return lines.filter(Boolean).join("\n");
}

/** What the images of this dream have been to this dreamer so far. */
export function buildPersonalImageryNotes(
  text: string,
  topFreqs: readonly DreamImageFrequency[],
): PersonalImageryNote[] {
  const notes = motifsOf(text).map(({ key, motif }) => {
    // Matched by key, since the motif is just the name for display.
    const known = topFreqs.find((frequency) => frequency.key === key);
    const personalNote = known
      ? `「${motif}」在你梦里出现过 ${known.count} 次。${known.relatedStress}`
      : `「${motif}」是今夜新出现的意象，值得留意。`;
    return { motif, personalNote };
  });
  const [first] = topFreqs;
  // The dream's own images come first, three at most. With none found, the first entry of topFreqs
  // stands in; if that is missing too, the result is empty.
  if (notes.length || !first) return notes.slice(0, MOST_NOTES);
  const { name, count, relatedStress } = first;
  return [{ motif: name, personalNote: `你最近的梦里常出现「${name}」（${count} 次）。${relatedStress}` }];
}
