import { plainText } from "@/core/plainText";

/** Dictation and input methods write what sounds alike. */
const MEANT: readonly [RegExp, string][] = [
  [/[生升]音|声[因英阴印]/g, "声音"],
  [/打[累类]/g, "打雷"],
  [/[累类](?=声)/g, "雷"],
  [/下[与语鱼]/g, "下雨"],
  [/语(?=声)/g, "雨"],
  [/闹[挺腾]/g, "吵"],
  [/鸟[教较]/g, "鸟叫"],
  [/海[郎朗狼]/g, "海浪"],
  // A light tune is no soft one.
  [/轻快/g, "欢快"],
];

/** Many say the sound itself in English, or what their player calls things. */
const ENGLISH: Readonly<Record<string, string>> = {
  rain: "雨",
  wind: "风",
  thunder: "雷",
  ocean: "海浪",
  waves: "海浪",
  birds: "鸟叫",
  fireplace: "壁炉",
  fire: "火",
  stream: "溪水",
  piano: "钢琴",
  crickets: "蛐蛐",
  "white noise": "白噪音",
  volume: "音量",
  vol: "音量",
  timer: "定时",
  cut: "关",
};
const IN_ENGLISH = new RegExp(`\\s*\\b(?:${Object.keys(ENGLISH).join("|")})\\b\\s*`, "gi");

/** What somebody says of sounds, in the words by which they are known. */
export const plainSoundText = (message: string): string =>
  MEANT.reduce(
    (text, [said, meant]) => text.replace(said, meant),
    plainText(message).replace(IN_ENGLISH, (word) => ENGLISH[word.trim().toLowerCase()] ?? word),
  );
