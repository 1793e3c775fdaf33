import { clausesOf, plainText } from "@/core/plainText";
import { getSoundScene, soundScenes } from "@/features/sound/sound/soundScenes";
import type { SoundScene } from "@/features/sound/sound/types";
import { NUMBER } from "../requests/numbers";
import { bare, whole } from "../requests/phrases";
import { readSoundLength } from "./soundLength";
import { readLevel } from "./soundLevel";
import { type NamedSound, soundsNamedIn } from "./soundNames";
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

/** What people say half asleep to a sound that plays: none of these words may waver, whatever the tables learn. */
const BARE: Partial<Record<SoundWish["do"], string>> = {
  pause: "停 停一下 暂停 stop",
  stop: "关了 关掉 帮我关了 不听了 别放了 别吵了 安静 静音 闭嘴",
  softer: "小点 小声点 太吵了 有点吵 好吵 吵死了",
  louder: "大点 大声点 听不见",
  another: "换一个 下一首",
  goOn: "继续 恢复",
  back: "上一个 上一首",
  keep: "别停 别关",
};

const SOUND = "(?:一下)?(?:声音|音乐|雨声|白噪音)";
const noise = (words: string): NamedSound => soundsNamedIn(words)[0]!;
/** These name what they mean: they are said to the sound though none plays. */
const COMMANDS = (
  [
    ["把?(?:声音|音量)调?小一?点|小点声|再?小声一?点|调小音量", { do: "softer" }],
    ["把?(?:声音|音量)调?大一?点|大点声|再?大声一?点|调大音量", { do: "louder" }],
    [`暂停${SOUND}`, { do: "pause" }],
    [`(?:关[掉闭]?|停)${SOUND}|把(?:声音|音乐)[关停][掉了]?吗?|停止播放|别放了`, { do: "stop" }],
    ["继续播放", { do: "goOn" }],
    ["(?:放|来|听|打开|播放?)(?:一?[点些段个])?(?:声音|助眠音[律乐]?)(?:就[行好])?|换一批助眠音", { do: "list" }],
    ["(?:再?把)?雨声?(?:再|重新)?打开", { do: "play", sound: noise("雨声") }],
    ["[加来]点粉噪", { do: "add", sound: noise("粉噪") }],
    ["[加来]点棕噪", { do: "add", sound: noise("棕噪") }],
    ["(?:关[掉闭]?|去掉|清空|不要)(?:底噪|噪音)了?", { do: "remove", sound: noise("底噪") }],
  ] as const
).map(([words, wish]): [RegExp, SoundWish] => [whole(words), wish]);

export const readCommand = (words: string): SoundWish | undefined => COMMANDS.find(([said]) => said.test(words))?.[1];

/** What stands around them is said to her: "好了不听了，晚安". */
const POLITELY = /^好了|(?:晚安|谢谢你?)(?:velmo)?$/gi;

/** "An hour, then". */
const SETS_LENGTH = whole(`(?:那|就|你|给我|帮我)*[定设]时?[成上个]?(?:半|${NUMBER})个?半?(?:小时|钟头?|分钟?|刻钟?)`);

/** What a few words ask of a sound that plays; null for all others. */
export function readBare(message: string): SoundWish[] | null {
  const said = bare(message).replace(POLITELY, "");
  const [deed] = Object.entries(BARE).find(([, words]) => words.split(" ").includes(said)) ?? [];
  if (deed) return [{ do: deed } as SoundWish];
  if (SETS_LENGTH.test(said)) return [{ do: "timer", minutes: readSoundLength(said) }];
  const level = readLevel(plainText(message).replace(/[^\p{L}\p{N}%]+/gu, ""));
  const wish = level === null ? readCommand(bare(message)) : ({ do: "loudness", level } as const);
  return wish ? [wish] : null;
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
