import { clausesOf } from "@/core/plainText";
import { getSoundScene, soundScenes } from "@/features/sound/sound/soundScenes";
import type { SoundScene } from "@/features/sound/sound/types";
import { bare, whole } from "../requests/phrases";
import { readLevel } from "./soundLevel";
import { type NamedSound, soundsNamedIn } from "./soundNames";
import { plainSoundText } from "./soundText";
import { endsSound, type SoundWish } from "./soundWish";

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

/** One sound of several is turned. */
const TURNED = { softer: "关小点", louder: "开大点" } as const;

const nameOf = ({ sound }: Extract<SoundWish, { do: "play" | "add" | "only" | "remove" }>): string =>
  (sound.heard && getSoundScene(sound.sceneId)?.name) || sound.words;

function sayOne(wish: SoundWish): string | undefined {
  if (wish.do === "timer") return wish.minutes ? `${wish.minutes}分钟后停` : ALL_NIGHT;
  if (wish.do === "loudness") return `音量调到${Math.round(wish.level * 100)}%`;
  if ((wish.do === "softer" || wish.do === "louder") && wish.sound) return `把${wish.sound.name}${TURNED[wish.do]}`;
  if (wish.do === "play") return requestForScene({ name: nameOf(wish) });
  if (wish.do === "add" || wish.do === "only" || wish.do === "remove") return WITH_SOUND[wish.do] + nameOf(wish);
  return WORDS[wish.do];
}

/** Wishes in words that are surely understood. */
export const sayPlainly = (wishes: readonly SoundWish[]): string =>
  wishes.flatMap((wish) => sayOne(wish) ?? []).join("，");

/** What half of all say who are half asleep: no word of these may waver, whatever the tables learn. */
const SHORT: Partial<Record<SoundWish["do"], string>> = {
  pause: "停 停停停 停一下 停下来 先停一下 现在停 可以停了 停掉停掉 暂停 暂停一下 stop pause",
  stop: "关了 关掉 关上 都关了 帮我关了 把它关了 不听了 不想听了 别放了 别吵了 别响了 别出声 安静 安静一下 静音 闭嘴 mute",
  softer: "小点 小一点 小点声 小声点 再小点 再小一点 轻点 轻一点 调低点 安静点 细声啲 吵死了 吵死我了 softer quieter",
  louder: "大点 大一点 大点声 大声点 再大点 再大一点 响一点 听不见 听不清 听唔到 大声啲 louder",
  another: "换一个 换个别的 换成别的 换个声音 下一个 下一首 不好听 next",
  goOn: "继续 继续放 接着放 恢复 恢复播放 play resume",
  back: "上一个 上一首 上一段 上一个声音",
  keep: "别停 别关 别换 不关 能不能不关",
  tell: "现在没放了吗 没放了吗 还在放吗 怎么没声了 怎么没声音了 雨声怎么没了 雨怎么没了 雨声停了吗 雨声怎么停了 海浪声怎么没了",
};
const deedOf = new Map(
  Object.entries(SHORT).flatMap(([deed, words]) => words.split(" ").map((word) => [bare(word), deed])),
);

/** "It's a bit loud": who says how it is wants the contrary. */
const COMPLAINT =
  /^(?:现在|今晚|这个?|[你它]的?|放的)*(?:声音?|音量)?(?:现在|还是|稍微|感觉|是)*(?:太|忒|老|有一?点|有些|偏|稍微|好|过于|咁|恁)(?:(大|响|吵|高|嘈)|小|细|轻|低|弱)(?:声|了|额|喇|嘅|一?点儿?)*$/;
function readComplaint(words: string): "softer" | "louder" | undefined {
  const found = COMPLAINT.exec(words);
  return found ? (found[1] ? "softer" : "louder") : undefined;
}

const SOUND = "(?:一下)?(?:声音|音乐|雨声|白噪音)";
const noise = (words: string): NamedSound => soundsNamedIn(words)[0]!;
/** These name what they mean: they are said to the sound though none plays. */
const COMMANDS = (
  [
    ["把?(?:声音|音量)调?小一?点|小点声|再?小声一?点|调小音量", { do: "softer" }],
    ["把?(?:声音|音量)调?大一?点|大点声|再?大声一?点|调大音量", { do: "louder" }],
    [`暂停${SOUND}`, { do: "pause" }],
    [`(?:关[掉闭]?|停)${SOUND}|把声音[关停][掉了]?吗?|停止播放|别放了`, { do: "stop" }],
    ["继续播放", { do: "goOn" }],
    ["(?:放|来|听|打开|播放?)(?:一?[点些段个])?(?:声音|助眠音[律乐]?)(?:就[行好])?|换一批助眠音", { do: "list" }],
    ["(?:再?把)?雨声?(?:再|重新)?打开", { do: "play", sound: noise("雨声") }],
    ["[加来]点粉噪", { do: "add", sound: noise("粉噪") }],
    ["[加来]点棕噪", { do: "add", sound: noise("棕噪") }],
    ["(?:关[掉闭]?|去掉|清空|不要)(?:底噪|噪音)了?", { do: "remove", sound: noise("底噪") }],
  ] as const
).map(([words, wish]): [RegExp, SoundWish] => [whole(words), wish]);

export const readCommand = (words: string): SoundWish | undefined => COMMANDS.find(([said]) => said.test(words))?.[1];

/** What one or two words ask of a sound that plays; null for all others. */
export function readShort(message: string): SoundWish[] | null {
  const words = message.replace(/^(?:velmo|ok(?=\P{L}|\p{Script=Han}))/iu, "");
  const deed = deedOf.get(bare(words).toLowerCase()) ?? readComplaint(bare(words));
  const level = readLevel(plainSoundText(words).replace(/[^\p{L}\p{N}%]+/gu, ""));
  if (!deed && level !== null) return [{ do: "loudness", level }];
  const wish = deed ? ({ do: deed } as SoundWish) : readCommand(bare(words));
  return wish ? [wish] : readEnding(words);
}

/** "Deadly loud, off": whatever such words stand before it, the end is all that is wanted. */
function readEnding(message: string): SoundWish[] | null {
  const clauses = clausesOf(message);
  const wishes = clauses.length > 1 ? clauses.map(readShort) : [];
  const last = wishes.at(-1);
  return last?.some(endsSound) && wishes.every((wish) => wish !== null) ? last : null;
}

function readOne(clause: string): SoundWish | null {
  if (clause === ALL_NIGHT) return { do: "timer", minutes: 0 };
  if (clause === AS_IT_IS) return { do: "keep", isGood: true };
  const [, minutes] = ENDS_AFTER.exec(clause) ?? [];
  if (minutes) return { do: "timer", minutes: Number(minutes) };
  if (LOUDNESS.test(clause)) return { do: "loudness", level: readLevel(clause) ?? 1 };
  const [word] = Object.entries(WORDS).find(([, words]) => words === clause) ?? [];
  if (word) return { do: word } as SoundWish;
  const turned = (["softer", "louder"] as const).find(
    (deed) => clause.startsWith("把") && clause.endsWith(TURNED[deed]),
  );
  const [layer] = turned ? soundsNamedIn(clause) : [];
  if (turned && layer && clause === `把${layer.name}${TURNED[turned]}`) return { do: turned, sound: layer };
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
