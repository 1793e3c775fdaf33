/** Where the heart leans tonight, and how awake that keeps. */
export const MOOD_OPTIONS = [
  { id: "tight", label: "紧", hint: "心里绷着", arousal: 0.85 },
  { id: "stuffy", label: "闷", hint: "堵着说不出", arousal: 0.7 },
  { id: "flat", label: "平", hint: "不喜不悲", arousal: 0.45 },
  { id: "soft", label: "软", hint: "有点累、想靠", arousal: 0.3 },
  { id: "empty", label: "空", hint: "空落落的", arousal: 0.4 },
] as const;

export type MoodOption = (typeof MOOD_OPTIONS)[number];
