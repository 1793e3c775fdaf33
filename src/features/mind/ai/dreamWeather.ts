const WEATHERS = {
  soft: { emoji: "🌫️", label: "软梦", hint: "明天的梦可能偏软、偏静，适合把心事交给Velmo。" },
  bright: { emoji: "🌤️", label: "亮梦", hint: "意象可能会亮一点，像清晨窗纸上的光。" },
  nostalgic: { emoji: "🏮", label: "旧地梦", hint: "旧地方、旧面孔可能在梦里回访你。" },
  restless: { emoji: "🌊", label: "涌梦", hint: "情绪可能起伏，记一笔或让Velmo替你走一趟会好些。" },
  deep: { emoji: "🌌", label: "深梦", hint: "适合派Velmo去远处——深梦常带回意外的物件。" },
} as const;
export type DreamWeatherKind = keyof typeof WEATHERS;

export interface DreamWeather {
  kind: DreamWeatherKind;
  emoji: string;
  label: string;
  hint: string;
}

/** What tomorrow's dreams are judged by; all of it may be missing. */
export interface DreamTraces {
  /** How often each image came in Velmo's letters, the first one first. */
  topImagery: Readonly<Record<string, number>>;
  /** Nights in a row in which Velmo dreamt for the user, and all of them. */
  consecutiveNights: number;
  totalDispatches: number;
  /** Of the user's own newest dream in the diary. */
  diaryMood?: string;
  /** Of Velmo's newest letter. */
  letterMood?: string;
}

const has = (text: string, words: readonly string[]) => words.some((word) => text.includes(word));

function judge({ topImagery, consecutiveNights, totalDispatches, diaryMood = "", letterMood = "" }: DreamTraces) {
  const most = Math.max(...Object.values(topImagery));
  const image = Object.keys(topImagery).find((keyword) => topImagery[keyword] === most) ?? "";
  if (has(image, ["海", "河", "水", "雨"])) return "restless";
  if (has(image, ["旧", "家", "外婆", "童年"])) return "nostalgic";
  if (["愉快", "惊奇"].includes(diaryMood) || letterMood.includes("期待")) return "bright";
  if (consecutiveNights >= 5 || totalDispatches >= 8) return "deep";
  return ["不安", "悲伤"].includes(diaryMood) ? "restless" : "soft";
}

/** The mood that tomorrow's dreams may have. */
export function computeDreamWeather(traces: DreamTraces): DreamWeather {
  const kind = judge(traces);
  return { kind, ...WEATHERS[kind] };
}
