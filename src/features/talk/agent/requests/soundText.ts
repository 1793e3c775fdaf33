import { toSimplified } from "@/core/simplified";

/** Dictation and input methods write what sounds alike, and people count time in many ways. */
const MEANT: readonly [RegExp, string][] = [
  [/[生升]音|声[因英阴印]/g, "声音"],
  [/(?<=[大小轻雷水风雨鼓])[生升](?=[一点些去了吧呗\s，。]|$)/g, "声"],
  [/[还唤欢](?=一[个首下段]|[个首]别)/g, "换"],
  [/(?<=[一下])守|手(?=歌)/g, "首"],
  [/定是|订时/g, "定时"],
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
  [/min(?:utes?)?/gi, "分钟"],
  [/(?<=\d)h(?![a-z])/gi, "小时"],
  [/粒钟/g, "个钟"],
  [/个?(小时|钟头?)半/g, "个半$1"],
  [/(?<![一二两三四五六七八九十\d放定听来播响唱设])个半(?=钟|小时)/g, "一个半"],
  [/一刻钟?/g, "15分钟"],
  [/三刻钟?/g, "45分钟"],
  [/个把(?=小时|钟)/g, "一个"],
  [/(?<=[十\d个])[来多](?=分|个|小时|钟)/g, ""],
];

/** What somebody says of sounds, in the words that the rules know. */
export const plainSoundText = (message: string): string =>
  MEANT.reduce((text, [said, meant]) => text.replace(said, meant), toSimplified(message.normalize("NFKC")));
