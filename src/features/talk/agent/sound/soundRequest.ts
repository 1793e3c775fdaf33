import { getPlayerState, scenesOf } from "@/features/sound/sound";
import { BUILTIN_RECIPES, findRecipeByNameOrAlias, getRecipeById } from "@/features/sound/sound/mixRecipes";
import { getSoundScene, soundScenes } from "@/features/sound/sound/soundScenes";
import type { SoundRecipe, SoundScene } from "@/features/sound/sound/types";
import type { SoundItem } from "../agentTypes";
import { said } from "../requests/phrases";
import { hearSound, wishesFor } from "./hearSound";
import { isHeardNow } from "./mixLayers";
import { isWelcome, otherOfKind, scenesWith } from "./otherSounds";
import { readPlainly } from "./plainWishes";
import { type NamedSound, soundsNamedIn } from "./soundNames";
import type { SoundWish } from "./soundWish";

/** "I'm off to bed": starts the mix that the user falls asleep to. */
export const GOODNIGHT = "我?(?:要|准备|先|去)?睡[了啦]|我?要睡觉[了啦]|我?去睡觉了|上床睡觉了|睡觉去啦";

const OFFERED_SCENES = 5;

/** What a request for sound means. `manner` is how it is to play: softly, for half an hour. */
export type SoundPlan = { manner: readonly SoundWish[] } & (
  | { mode: "bedtime_oneshot" | "recipe"; recipe: SoundRecipe }
  /** A change of what plays. */
  | { mode: "command"; wishes: readonly SoundWish[] }
  /** `sound` is what was asked for. */
  | { mode: "single"; scene: SoundScene; sound?: NamedSound }
  /** A certain sound that the app hasn't got, and what comes nearest. */
  | { mode: "missing"; sound: NamedSound; scene: SoundScene }
  /** `of` is what they have in common, such as rain. */
  | { mode: "choice"; scenes: SoundScene[]; of?: NamedSound }
);

const named = (words: string): NamedSound => soundsNamedIn(words)[0] as NamedSound;

/** The plain phrases. Whoever says it otherwise is heard by the learnt tables. */
const COMMANDS: [asks: (text: string) => boolean, wish: SoundWish][] = [
  [said("加点|来点 … 粉噪", "加 … 粉红噪声"), { do: "add", sound: named("粉红噪声") }],
  [said("加点|来点 … 棕噪", "加 … 棕色噪声"), { do: "add", sound: named("棕色噪声") }],
  [
    said("关|去掉 … 底噪", "关 … (?<!白)噪音", "不要 … 噪音", "不要 … 底噪", "清空底噪"),
    { do: "remove", sound: named("底噪") },
  ],
  [said("只留|只听 … 噪音|底噪"), { do: "only", sound: named("底噪") }],
  [said("声音|音量 … 太大了|小一?点", "小点声|小声一?点|调小音量"), { do: "softer" }],
  [said("听不清", "声音|音量 … 大一?点", "大点声|大声一?点|调大音量"), { do: "louder" }],
  [said("暂停(?:一下)?(?:声音|音乐|雨声|白噪音)"), { do: "pause" }],
  [said("继续播放"), { do: "goOn" }],
  [said("^换一?[个种首段](?:别的)?(?:声音|音乐)$"), { do: "another" }],
  [said("(?:关[掉闭]?|停)(?:一下)?(?:声音|音乐|雨声|白噪音)", "把声音[关停]|停止播放|别放了"), { do: "stop" }],
];

const BEDTIME = new RegExp(
  `^(?:velmo)?[，,]?\\s*(?:${GOODNIGHT})(?:[吧啊哦呀哈呗\\s]|晚安|谢谢你?|velmo)*$|velmo我睡了|准备睡了|我要睡了`,
  "i",
);

export const isBedtimeOneshotIntent = (text: string): boolean => BEDTIME.test(text.trim());

/** Some of the scenes, without what the user doesn't like. */
export function pickRandomScenes(unwanted: readonly NamedSound[] = [], count = OFFERED_SCENES): SoundScene[] {
  const isFit = isWelcome(unwanted);
  const scenes = soundScenes.filter(({ id }) => isFit(id));
  for (let last = scenes.length - 1; last > 0; last -= 1) {
    const chosen = Math.floor(Math.random() * (last + 1));
    [scenes[last], scenes[chosen]] = [scenes[chosen]!, scenes[last]!];
  }
  return scenes.slice(0, count);
}

const MANNERS: readonly SoundWish["do"][] = ["softer", "louder", "loudness", "timer", "untilAsleep"];
const isManner = (wish: SoundWish): boolean => MANNERS.includes(wish.do);

const ASKS_FOR_SOFT = /柔和|轻柔|[小轻细]一?点的|[小细轻](?=[雨风浪水火])/;
/** Who asks for rain while it rains wants another rain, unless he only says its name. */
const ASKS_FOR_OTHER = /换|别的|其他|另外|不要|不想|不喜欢|不是|有没有|柔和|[小轻]一?点的/;

function planSound(sound: NamedSound, message: string, manner: readonly SoundWish[]): SoundPlan {
  const isForOther = sound.heard !== null && isHeardNow(sound) && ASKS_FOR_OTHER.test(message);
  const isSofter = ASKS_FOR_SOFT.test(message) || manner.some((wish) => wish.do === "softer");
  const other = isForOther ? otherOfKind(sound, isSofter) : undefined;
  const scene = other ?? getSoundScene(sound.sceneId) ?? soundScenes[0]!;
  // A softer rain needs no less loudness.
  const rest = other ? manner.filter((wish) => wish.do !== "softer") : manner;
  return { mode: sound.heard ? "single" : "missing", scene, sound, manner: rest };
}

/** Names that a message holds, of which it asks for none: "anything but the sea". */
export const unwantedSounds = (message: string): NamedSound[] =>
  soundsNamedIn(message).filter(({ at }) =>
    /(?:没有?|不带|不要|别放?|不想听|去掉|不喜欢|不放)\S?$/.test(message.slice(0, at)),
  );

const COVERS = /[盖挡遮罩]|[压顶][住过一]/;

function planWishes(wishes: readonly SoundWish[], message: string): SoundPlan {
  const [first, ...rest] = wishes;
  const manner = rest.filter(isManner);
  if (first?.do === "list" && first.sound?.heard !== null) {
    const scenes = first.sound ? scenesWith(first.sound) : pickRandomScenes();
    return { mode: "choice", scenes, of: first.sound, manner };
  }
  if (first?.do === "list" && first.sound) return planSound(first.sound, message, manner);
  const isForSound = first?.do === "play" || first?.do === "add";
  if (isForSound && (!first.sound.heard || (first.do === "play" && manner.length === rest.length)))
    return planSound(first.sound, message, manner);
  // Whoever doesn't care which is given one, and no storm; what is to cover a noise is noise itself.
  const [scene] =
    first?.do !== "any"
      ? []
      : COVERS.test(message)
        ? [getSoundScene("noise_brown")]
        : pickRandomScenes([...unwantedSounds(message), named("雷")], 1);
  return scene && manner.length === rest.length
    ? { mode: "single", scene, manner }
    : { mode: "command", wishes, manner: [] };
}

/** "Off with the rain" ends the night's mix, but leaves the wind to him who has put it beside the rain himself. */
function offWith(asked: SoundWish, text: string): SoundWish {
  const playing = getPlayerState();
  const isOwnMix = !playing.activeRecipeId && scenesOf(playing).length > 1;
  const sound = asked.do === "stop" && isOwnMix ? soundsNamedIn(text).find(isHeardNow) : undefined;
  return sound ? { do: "remove", sound } : asked;
}

/** What a plain phrase asks for, and whatever else its message wants: "quieter, and off in an hour". */
function withTheRest(asked: SoundWish, text: string, message: string): readonly SoundWish[] {
  if (text === message) return [asked];
  const all = hearSound(message)?.wishes ?? [];
  const endsLater = asked.do === "stop" && all.some((wish) => wish.do === "timer" || wish.do === "untilAsleep");
  return endsLater || all.some((wish) => wish.do === asked.do) ? all : [asked];
}

/**
 * What a request for sound means: goodnight, a change of the running mix, a mix, one scene, or a choice of scenes. `isHeard`:
 * only the learnt tables took it for one.
 */
export function pickSoundsForRequest(request: string, message = request, isHeard = false): SoundPlan {
  const text = request.trim();
  const plain = readPlainly(message);
  if (plain) return planWishes(plain, text);
  if (isHeard) return planWishes(wishesFor(text), text);
  if (isBedtimeOneshotIntent(text)) {
    const recipe = getRecipeById("deep_rain_night") ?? BUILTIN_RECIPES[0]!;
    return { mode: "bedtime_oneshot", recipe, manner: [] };
  }
  const command = COMMANDS.find(([asks]) => asks(text))?.[1];
  if (command) return { mode: "command", wishes: withTheRest(offWith(command, text), text, message), manner: [] };
  const heard = hearSound(message)?.wishes ?? [];
  const manner = heard.filter(isManner);
  // "The sea in place of the rain".
  const wanted = text.replace(/^.+换成?/, "");
  const recipe = findRecipeByNameOrAlias(wanted);
  if (recipe) return { mode: "recipe", recipe, manner };
  const [sound] = soundsNamedIn(wanted).toSorted((one, other) => one.rank - other.rank);
  const isHeardToo = heard.some((wish) => "sound" in wish && wish.sound?.heard === sound?.heard);
  if (sound && isHeardToo) return planWishes(heard, message);
  return sound
    ? planSound(sound, text, manner)
    : { mode: "choice", scenes: pickRandomScenes(unwantedSounds(message)), manner };
}

export const toSoundPayloadItem = ({ id, name, description, iconKey, color }: SoundScene): SoundItem => ({
  id,
  name,
  description,
  iconKey,
  color,
});
