import { clausesOf, plainText } from "@/core/plainText";
import { getSoundScene, soundScenes } from "@/features/sound/sound/soundScenes";
import type { SoundScene } from "@/features/sound/sound/types";
import { bare } from "../requests/phrases";
import { readLevel } from "./soundLevel";
import { soundsNamedIn } from "./soundNames";
import type { SoundWish } from "./soundWish";

/** A wish in the words in which Velmo offers it: "要我把声音关小点？" */
const WORDS: Partial<Record<SoundWish["do"], string>> = {
  any: "随便放一段",
  another: "换个声音",
  softer: "把声音关小点",
  louder: "把声音开大点",
  pause: "暂停声音",
  goOn: "接着放",
  stop: "关掉声音",
  silence: "今晚不放声音",
  keep: "让声音放着",
  untilAsleep: "放到你睡着",
  back: "放回刚才的声音",
  tell: "现在放的是什么",
};
export const ALL_NIGHT = "放一整晚";
export const AS_IT_IS = "就这样放着";
const ENDS_AFTER = /^(\d+)分钟后停$/;
const LOUDNESS = /^音量调到\d+%$/;
const WITH_SOUND: Readonly<Record<string, string>> = { add: "加上", only: "只留", remove: "去掉" };
/** How a scene is asked for, and not the mix that has the same name. */
export const requestForScene = ({ name }: Pick<SoundScene, "name">): string => `放${name}那一段`;

const nameOf = ({ sound }: Extract<SoundWish, { do: "play" | "add" | "only" | "remove" }>): string =>
  (sound.heard && getSoundScene(sound.sceneId)?.name) || sound.words;

function sayOne(wish: SoundWish): string | undefined {
  if (wish.do === "timer") return wish.minutes ? `${wish.minutes}分钟后停` : ALL_NIGHT;
  if (wish.do === "loudness") return `音量调到${Math.round(wish.level * 100)}%`;
  if (wish.do === "play") return requestForScene({ name: nameOf(wish) });
  if (wish.do === "add" || wish.do === "only" || wish.do === "remove") return WITH_SOUND[wish.do] + nameOf(wish);
  return WORDS[wish.do];
}

/** Wishes in words that are surely understood. */
export const sayPlainly = (wishes: readonly SoundWish[]): string =>
  wishes.flatMap((wish) => sayOne(wish) ?? []).join("，");

/** What half of all say who are half asleep: no word of these may waver, whatever the tables learn. */
const SHORT: Partial<Record<SoundWish["do"], string>> = {
  pause: "停 停停停 停一下 停下来 先停一下 现在停 可以停了 停掉停掉 暂停 暂停一下 stop",
  stop: "关了 关掉 关上 都关了 帮我关了 把它关了 不听了 不想听了 别放了 别吵了 安静 安静一下 静音 闭嘴",
  softer:
    "小点 小一点 小点声 小声点 再小点 再小一点 轻点 轻一点 调低点 安静点 太吵了 好吵 有点吵 还是太吵 太响了 声音太大了",
  louder: "大点 大一点 大点声 大声点 再大点 再大一点 响一点 听不见 听不清 声音太小了",
  another: "换一个 换个别的 换成别的 换个声音 下一个 下一首 不好听",
  goOn: "继续 继续放 接着放",
  back: "上一首 上一段 上一个声音",
  keep: "别停 别关 别换",
};
const deedOf = new Map(
  Object.entries(SHORT).flatMap(([deed, words]) => words.split(" ").map((word) => [bare(word), deed])),
);

/** What one or two words ask of a sound that plays; null for all others. */
export function readShort(message: string): SoundWish[] | null {
  const words = message.replace(/^velmo/i, "");
  const deed = deedOf.get(bare(words));
  const level = readLevel(plainText(words).replace(/[^\p{L}\p{N}%]+/gu, ""));
  if (!deed && level !== null) return [{ do: "loudness", level }];
  return deed ? [{ do: deed } as SoundWish] : null;
}

function readOne(clause: string): SoundWish | null {
  if (clause === ALL_NIGHT) return { do: "timer", minutes: 0 };
  if (clause === AS_IT_IS) return { do: "keep", isGood: true };
  const [, minutes] = ENDS_AFTER.exec(clause) ?? [];
  if (minutes) return { do: "timer", minutes: Number(minutes) };
  if (LOUDNESS.test(clause)) return { do: "loudness", level: readLevel(clause) ?? 1 };
  const [word] = Object.entries(WORDS).find(([, words]) => words === clause) ?? [];
  if (word) return { do: word } as SoundWish;
  const scene = soundScenes.find((one) => requestForScene(one) === clause);
  if (scene) return { do: "play", sound: soundsNamedIn(scene.name)[0]! };
  const [deed] = Object.entries(WITH_SOUND).find(([, verb]) => clause.startsWith(verb)) ?? [];
  const [sound, ...others] = deed ? soundsNamedIn(clause) : [];
  const isWhole = sound && !others.length && sound.at === 2 && sound.words.length === clause.length - 2;
  return isWhole ? ({ do: deed, sound } as SoundWish) : null;
}

/** What a message of such words alone wants; null for all others. */
export function readPlainly(message: string): SoundWish[] | null {
  const wishes = clausesOf(message).map(readOne);
  return wishes.length && wishes.every((wish) => wish !== null) ? wishes : null;
}
