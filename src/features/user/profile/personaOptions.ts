/*
 * Holds the choices of the questionnaire, the shorter labels used elsewhere, and small helpers
 * that create, check and sum up a persona. The stored values link these tables: an option's value
 * is also the key into LABELS, and two of them joined pick the closing line. A value that is
 * renamed must therefore change in every table, while the wording of a label is free.
 */
import type {
  AgeRange,
  BedtimeMood,
  CompanionStyle,
  Gender,
  MainConcern,
  PersonalityTone,
  SleepPersona,
} from "./types";

export { SLEEP_TYPE_OPTIONS } from "./types";

/**
 * The value is what gets stored, the label is what the user reads, and the hint stands below it in
 * smaller type.
 */
export interface Option<T extends string> {
  value: T;
  label: string;
  hint?: string;
  /** An answer that keeps the matter private. */
  isPrivate?: boolean;
}

/**
 * Shared by gender and age. Its value "secret" is what other code tests for to leave the answer
 * out, so it must stay the same in both.
 */
const KEEP_PRIVATE = { value: "secret", label: "不方便说（保密）", isPrivate: true } as const;

export const GENDER_OPTIONS: readonly Option<Gender>[] = [
  { value: "female", label: "女生" },
  { value: "male", label: "男生" },
  { value: "non_binary", label: "非二元" },
  KEEP_PRIVATE,
];

export const AGE_RANGE_OPTIONS: readonly Option<AgeRange>[] = [
  { value: "under_18", label: "18 岁以下" },
  { value: "18_24", label: "18–24" },
  { value: "25_34", label: "25–34" },
  { value: "35_44", label: "35–44" },
  { value: "45_plus", label: "45 岁以上" },
  KEEP_PRIVATE,
];

/**
 * The values also form the second half of the keys in CLOSING_LINES.
 */
export const PERSONALITY_OPTIONS: readonly Option<PersonalityTone>[] = [
  { value: "gentle", label: "温柔细腻", hint: "诗意、慢节奏" },
  { value: "rational", label: "理性务实", hint: "条理清晰、句子偏短" },
  { value: "playful", label: "活泼可爱", hint: "语气稍轻、偶尔口语" },
  { value: "reserved", label: "内敛慢热", hint: "极简、少追问" },
];

/**
 * Worded as the user would say it. LABELS has a shorter form: "onset" reads 要躺很久才睡着 here and 入睡困难
 * there.
 */
export const MAIN_CONCERN_OPTIONS: readonly Option<MainConcern>[] = [
  { value: "racing_mind", label: "脑子停不下来" },
  { value: "onset", label: "要躺很久才睡着" },
  { value: "maintenance", label: "睡不深、容易醒" },
  { value: "early_wake", label: "醒得太早" },
  { value: "irregular", label: "作息不太规律" },
];

export const BEDTIME_MOOD_OPTIONS: readonly Option<BedtimeMood>[] = [
  { value: "anxious", label: "有点焦虑" },
  { value: "empty_tired", label: "累但空空的" },
  { value: "revenge_bedtime", label: "报复性熬夜" },
  { value: "calm", label: "还算平静" },
];

export const COMPANION_STYLE_OPTIONS: readonly Option<CompanionStyle>[] = [
  { value: "listen", label: "听我说说话就好" },
  { value: "comfort", label: "轻轻安慰我就够" },
  { value: "guide", label: "讲讲原理和方法" },
  { value: "quiet", label: "少说话，陪着就行" },
];

/** The short labels for prompts, facts and summaries; several differ from what the questionnaire shows. */
export const LABELS = {
  gender: { female: "女生", male: "男生", non_binary: "非二元", secret: "保密" },
  ageRange: {
    under_18: "18岁以下",
    "18_24": "18–24",
    "25_34": "25–34",
    "35_44": "35–44",
    "45_plus": "45岁以上",
    secret: "保密",
  },
  personalityTone: { gentle: "温柔细腻", rational: "理性务实", playful: "活泼可爱", reserved: "内敛慢热" },
  mainConcern: {
    racing_mind: "脑子停不下来",
    onset: "入睡困难",
    maintenance: "睡浅易醒",
    early_wake: "早醒",
    irregular: "作息不规律",
  },
  bedtimeMood: { anxious: "睡前焦虑", empty_tired: "累但空空的", revenge_bedtime: "报复性熬夜", calm: "相对平静" },
  companionStyle: { listen: "倾听为主", comfort: "温柔安慰", guide: "讲解方法", quiet: "安静陪伴" },
} as const;

/**
 * Gives a new object at each call, which the questionnaire relies on to tell an untouched form
 * from an edited one. Every question but the name has a preset answer, so a user who changes
 * nothing else is saved with these.
 */
export const createEmptyPersona = (): SleepPersona => ({
  nickname: "",
  sleepType: "浅睡易醒型",
  gender: "secret",
  ageRange: "secret",
  personalityTone: "gentle",
  mainConcern: "racing_mind",
  bedtimeMood: "calm",
  companionStyle: "comfort",
});

/**
 * The two times are taken out before the check, because they are not answers and may be unset. A
 * name made of spaces counts as missing.
 */
export const isPersonaComplete = ({
  nickname,
  completedAt: _done,
  skippedAt: _later,
  ...answers
}: SleepPersona): boolean => nickname.trim() !== "" && Object.values(answers).every(Boolean);

/**
 * Drops the 型 at the end of the type: the preset answers read 浅睡易醒 · 温柔细腻.
 */
export const getPersonaSummary = ({ sleepType, personalityTone }: SleepPersona): string =>
  `${sleepType.replace("型", "")} · ${LABELS.personalityTone[personalityTone]}`;

/**
 * Keys are the companion style, a hyphen and the personality, in that order. Four of the sixteen
 * pairs have a line of their own.
 */
const CLOSING_LINES: Record<string, string> = {
  "comfort-gentle": "我记住你了。今晚若睡不着，我会像月光一样，安静地亮着。",
  "quiet-reserved": "嗯，我懂了。不多说话，我在。",
  "guide-rational": "你的习惯我记下了。需要的时候，我会把道理说得轻一点。",
  "listen-gentle": "以后想说话的时候，我都在。",
};

/**
 * A pair without its own line, such as "guide-playful", gets the general one, so there is always
 * something to show.
 */
export const getClosingLine = ({ companionStyle, personalityTone }: SleepPersona): string =>
  CLOSING_LINES[`${companionStyle}-${personalityTone}`] ?? "我记住你了。白天我会偷偷看你一眼，晚上再正式陪你。";
