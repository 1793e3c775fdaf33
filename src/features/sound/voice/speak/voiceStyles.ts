export interface VoiceStyle {
  id: string;
  label: string;
  tagline: string;
  description: string;
  bestFor: string;
  /** The speeds name the cached sound; the server is not told. */
  chatSpeed: number;
  bedtimeSpeed: number;
  /** The speed of the phone's own voice. */
  nativeRate: number;
  nativePitch: number;
  /** What is read as a preview. */
  sampleText: string;
}

/** The voice settings in force, as a speech job takes them along. */
export interface EffectiveVoiceConfig
  extends Pick<VoiceStyle, "chatSpeed" | "bedtimeSpeed" | "nativeRate" | "nativePitch"> {
  voiceStyleId: string;
  voiceLabel: string;
  useNeuralTts: boolean;
}

const GENTLE: VoiceStyle = {
  id: "gentle_companion",
  label: "棉被声线",
  tagline: "温柔陪伴",
  description: "轻柔、慢一点，适合睡前聊天和安抚朗读。",
  bestFor: "睡前、陪伴、安抚",
  chatSpeed: 0.9,
  bedtimeSpeed: 0.8,
  nativeRate: 0.82,
  nativePitch: 1.02,
  sampleText: "你好，我是Velmo。今晚我会用这个声音陪你慢慢安静下来。",
};

export const DEFAULT_VOICE_STYLE_ID = GENTLE.id;

export const VOICE_STYLES: readonly VoiceStyle[] = [
  GENTLE,
  {
    id: "moon_rational",
    label: "月光声线",
    tagline: "清冷理性",
    description: "干净、克制、安静，适合报告解读和理性分析。",
    bestFor: "报告、分析、复盘",
    chatSpeed: 0.94,
    bedtimeSpeed: 0.84,
    nativeRate: 0.86,
    nativePitch: 0.98,
    sampleText: "我会安静地把你的睡眠线索整理清楚，不急着下结论。",
  },
  {
    id: "morning_light",
    label: "晨光声线",
    tagline: "元气轻快",
    description: "明亮、积极、节奏轻快，适合晨间总结和习惯打卡。",
    bestFor: "早晨、提醒、打卡",
    chatSpeed: 1.04,
    bedtimeSpeed: 0.9,
    nativeRate: 0.96,
    nativePitch: 1.06,
    sampleText: "早安呀，今天我们轻轻开始，把昨晚的进步先看见。",
  },
  {
    id: "playful_cute",
    label: "小鹿声线",
    tagline: "俏皮可爱",
    description: "活泼、轻快、带一点可爱的陪伴感。",
    bestFor: "日常、鼓励、轻互动",
    chatSpeed: 1.06,
    bedtimeSpeed: 0.88,
    nativeRate: 1,
    nativePitch: 1.08,
    sampleText: "嘿，我在呢。今天也辛苦啦，给你一个轻轻的小鼓励。",
  },
];

/** The style with this id, or the gentle one. */
export const getVoiceStyle = (id: string): VoiceStyle => VOICE_STYLES.find((style) => style.id === id) ?? GENTLE;
