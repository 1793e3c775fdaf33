import { BUILTIN_RECIPES, findRecipeByNameOrAlias, getRecipeById } from "@/features/sound/sound/mixRecipes";
import { getSoundScene, soundScenes } from "@/features/sound/sound/soundScenes";
import type { SoundRecipe, SoundScene } from "@/features/sound/sound/types";
import type { SoundItem } from "../agentTypes";
import type { RequestLabel } from "../requests/learnt/requestLabels";
import { said } from "../requests/phrases";
import { isWelcome, otherOfKind, scenesWith } from "./otherSounds";
import { asksForOther, isForSofter } from "./soundFollowUps";
import { type NamedSound, soundsNamedIn } from "./soundNames";
import { readWantedSound } from "./soundWanted";
import { readSoundStop, readSoundWishes, type SoundWish } from "./soundWishes";

/** "I'm off to bed": starts the mix that the user falls asleep to. */
export const GOODNIGHT = "我?(?:要|准备|先|去)?睡[了啦]|我?要睡觉[了啦]|我?去睡觉了|上床睡觉了|睡觉去啦";

const OFFERED_SCENES = 5;

export type SoundPlan =
  | { mode: "bedtime_oneshot" | "recipe"; recipe: SoundRecipe }
  /** A change of what plays. */
  | { mode: "command"; wishes: readonly SoundWish[] }
  /** `sound` is what was asked for. */
  | { mode: "single"; scene: SoundScene; sound?: NamedSound }
  /** A certain sound that the app hasn't got, and what comes nearest. */
  | { mode: "missing"; sound: NamedSound; scene: SoundScene }
  /** `of` is what they have in common, such as rain. */
  | { mode: "choice"; scenes: SoundScene[]; of?: NamedSound }
  | { mode: "unclear" };

const named = (words: string): NamedSound => soundsNamedIn(words)[0] as NamedSound;

/** The plain phrases. Whoever says it otherwise is heard by the learnt ear, which tells what kind of wish it is. */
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

const matchSoundCommand = (text: string): SoundWish | undefined => COMMANDS.find(([asks]) => asks(text))?.[1];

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

/** What is to be changed; null for a wish to hear something. */
function readChange(text: string, heardAs?: RequestLabel): readonly SoundWish[] | null {
  if (heardAs === "sound_change") return readSoundWishes(text);
  if (heardAs === "sound_off") return readSoundStop(text);
  const command = heardAs ? undefined : matchSoundCommand(text);
  return command ? [command] : null;
}

function pickWanted(text: string, heardAs?: RequestLabel): SoundPlan {
  // "The sea in place of the rain".
  const wanted = heardAs ? text : text.replace(/^.+换成?/, "");
  const sound = readWantedSound(wanted);
  // Around the sound, a whole message may speak of thin walls, for which there is a mix as well.
  const recipe = findRecipeByNameOrAlias(heardAs ? (sound?.words ?? "") : wanted);
  if (recipe) return { mode: "recipe", recipe };
  return sound ? pickNamed(sound, text) : { mode: "choice", scenes: pickRandomScenes() };
}

function pickNamed(sound: NamedSound, message: string): SoundPlan {
  const other = sound.heard && asksForOther(message) ? otherOfKind(sound, isForSofter(message)) : undefined;
  const scene = other ?? getSoundScene(sound.sceneId) ?? soundScenes[0]!;
  return sound.heard ? { mode: "single", scene, sound } : { mode: "missing", sound, scene };
}

/** How one of the sounds on a card is asked for: its scene, and not the mix that has the same name. */
export const requestForScene = ({ name }: Pick<SoundScene, "name">): string => `放${name}那一段`;

/**
 * What a request for sound means: goodnight, a change of the running mix, a mix, one scene, or a choice of scenes. A message
 * that only the learnt ear took for one is read as what it heard.
 */
export function pickSoundsForRequest(message: string, heardAs?: RequestLabel): SoundPlan {
  const text = message.trim();
  if (!heardAs && isBedtimeOneshotIntent(text)) {
    return { mode: "bedtime_oneshot", recipe: getRecipeById("deep_rain_night") ?? BUILTIN_RECIPES[0]! };
  }
  const chosen = soundScenes.find((scene) => text === requestForScene(scene));
  if (chosen) return { mode: "single", scene: chosen };
  const wishes = readChange(text, heardAs);
  if (!wishes) return pickWanted(text, heardAs);
  const [first] = wishes;
  if (!first) return { mode: "unclear" };
  if (first.do === "list" && first.sound?.heard !== null) {
    return {
      mode: "choice",
      scenes: first.sound ? scenesWith(first.sound) : pickRandomScenes(),
      of: first.sound,
    };
  }
  if (first.do === "list" && first.sound) return pickNamed(first.sound, text);
  const isForSound = first.do === "play" || first.do === "add";
  if (isForSound && (!first.sound.heard || (first.do === "play" && wishes.length === 1)))
    return pickNamed(first.sound, text);
  return { mode: "command", wishes };
}

export const toSoundPayloadItem = ({ id, name, description, iconKey, color }: SoundScene): SoundItem => ({
  id,
  name,
  description,
  iconKey,
  color,
});
