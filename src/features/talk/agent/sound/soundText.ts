import { toSimplified } from "@/core/simplified";

/** Dictation and input methods write what sounds alike, and people count time in many ways. */
const MEANT: readonly [RegExp, string][] = [
  [/[生升]音|声[因英阴印]/g, "声音"],
  [/(?<=[大小轻雷水风雨鼓])[生升](?=[一点些去了吧呗\s，。]|$)/g, "声"],
  [/[还唤欢](?=一[个首下段]|[个首]别)/g, "换"],
  [/(?<=[一下])守|手(?=歌)/g, "首"],
  [/定是|订时/g, "定时"],
  [/嘅/g, "的"],
  [/啲(?=的)/g, "点"],
  [/(?<=小)是(?=后|之后|以后|就|关|停)/g, "时"],
  [/挺(?=[掉了下])/g, "停"],
  [/[官管](?=掉)/g, "关"],
  [/去调/g, "去掉"],
  [/睡[找照]了/g, "睡着了"],
  [/打[累类]/g, "打雷"],
  [/下[与语鱼]/g, "下雨"],
  [/鸟[教较]/g, "鸟叫"],
  [/海[郎朗狼]/g, "海浪"],
  [/小时候/g, "儿时"],
  [
    /除了?([^，\s]{1,5}?)(?:[以之]?外)?[，\s]*(?:的|其[他它]的?|别的)*[都全](?:给我)?(?:[关停]|不要|去掉|拿掉)[掉了]?/g,
    "只留$1",
  ],
  [/(?:别的|其[他它]的?)[都全]?(?:不要|别放|不听)了?[，\s]*[就只光](?:[要留放听])?(?=\S{1,5}$)/g, "只留"],
  [/不是(?:让你|要)?(?:声音?|音量)[小轻低]?(?:一?点)?[，\s]*[是要]([雨风浪水火])声?[小轻]一?点/g, "换个小$1"],
  [/水(?=着[了咯乐]?|了就)/g, "睡"],
  [/班(?=个(?:小时|钟))/g, "半"],
  [/[校尕](?=一?[点些声])/g, "小"],
  [/(?<=[去关停拿])吊/g, "掉"],
  [/取掉/g, "去掉"],
  [/[累类](?=声)/g, "雷"],
  [/(?<=[二三四五])时(?=分)/g, "十"],
  [/半个?点(?:儿|钟)?(?=[^，。\s]{0,3}[停关后])/g, "半小时"],
  [/拿(\S{1,5}?)换掉?这个/g, "换成$1"],
  [/廿/g, "二十"],
  [/min(?:utes?)?/gi, "分钟"],
  [/(?<=\d)h(?![a-z])/gi, "小时"],
  [/粒钟/g, "个钟"],
  [/个?(小时|钟头?)半/g, "个半$1"],
  [/(?<![一二两三四五六七八九十\d放定听来播响唱设])个半(?=钟|小时)/g, "一个半"],
  [/一刻钟?/g, "15分钟"],
  [/三刻钟?/g, "45分钟"],
  [/个把(?=小时|钟)/g, "一个"],
  [/(?<=[十\d个])[来多](?=分|个|小时|钟)/g, ""],
  [/(?<=[点些])儿/g, ""],
  [/结束(?!了?[的之以后])/g, "停掉"],
  // "At eleven, don't play any more", "make it an hour".
  [/(?<=(?:[\d一二三四五六七八九十]点半?|分钟?|小时|钟头?)(?:[之以]?后|就)*)(?:别|莫|不要|不用)再?[放播响]了?/g, "停"],
  [/换[成到]?(?=[\d一二三四五六七八九十半两]+个?半?(?:分|小时|钟(?!声)))/g, "改成"],
];

/** Many say the sound itself in English. */
const ENGLISH: Readonly<Record<string, string>> = {
  rain: "雨",
  wind: "风",
  thunder: "雷",
  ocean: "海浪",
  waves: "海浪",
  birds: "鸟叫",
  fire: "火",
  "white noise": "白噪音",
};
const IN_ENGLISH = new RegExp(`\\s*\\b(?:${Object.keys(ENGLISH).join("|")})\\b\\s*`, "gi");

/** What somebody says of sounds, in the words that the rules know. */
export const plainSoundText = (message: string): string =>
  MEANT.reduce(
    (text, [said, meant]) => text.replace(said, meant),
    toSimplified(message.normalize("NFKC")).replace(IN_ENGLISH, (word) => ENGLISH[word.trim().toLowerCase()] ?? word),
  );
