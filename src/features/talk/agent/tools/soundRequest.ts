/*
 * Turns the words of a sound request into a plan without touching the player. The order of the
 * tests carries the meaning: goodnight, then commands, then mixes, then single scenes, and a
 * random choice when nothing fits. Text that fits several of them is settled by the earliest, so
 * moving a test changes what users get.
 */
import { BUILTIN_RECIPES, findRecipeByNameOrAlias, getRecipeById } from "@/features/sound/sound/mixRecipes";
import {
  getScenesByCategory,
  getSoundScene,
  SOUND_SCENE_CATEGORIES,
  soundScenes,
} from "@/features/sound/sound/soundScenes";
import type { SoundRecipe, SoundScene } from "@/features/sound/sound/types";
import type { SoundItem } from "../agentTypes";
import { said } from "../requests/phrases";

/** "I'm off to bed": starts the mix that the user falls asleep to. */
export const GOODNIGHT = "我?(?:要|准备|先|去)?睡[了啦]|我?要睡觉[了啦]|我?去睡觉了|上床睡觉了|睡觉去啦";

const OFFERED_SCENES = 5;

export interface SoundCommand {
  command:
    | "add_pink_noise"
    | "add_brown_noise"
    | "remove_noise"
    | "only_noise"
    | "volume_down"
    | "volume_up"
    | "pause_sound"
    | "stop_sound"
    | "resume_sound";
  /** Said to the user once it is done. */
  message: string;
}

export type SoundPlan =
  | { mode: "bedtime_oneshot" | "recipe"; recipe: SoundRecipe }
  | ({ mode: "command" } & SoundCommand)
  | { mode: "single"; scene: SoundScene }
  | { mode: "choice"; scenes: SoundScene[] };

/**
 * The first entry that matches wins, so narrow requests stand before broad ones. Turning off 白噪音
 * is kept out of remove_noise by the lookbehind and reaches stop_sound further down, whereas plain
 * 噪音 removes only the noise layer.
 */
const COMMANDS: [asks: (text: string) => boolean, command: SoundCommand][] = [
  [
    said("加点|来点 … 粉噪", "加 … 粉红噪声"),
    { command: "add_pink_noise", message: "好，已为你加入柔和粉红噪声底噪，舒缓心率。" },
  ],
  [
    said("加点|来点 … 棕噪", "加 … 棕色噪声"),
    { command: "add_brown_noise", message: "好，已为你加入沉稳棕色噪声底噪，深度掩蔽杂音。" },
  ],
  [
    said("关|去掉 … 底噪", "关 … (?<!白)噪音", "不要 … 噪音", "不要 … 底噪", "清空底噪"),
    { command: "remove_noise", message: "好，已为你关闭底噪，仅保留自然声。" },
  ],
  [said("只留|只听 … 噪音|底噪"), { command: "only_noise", message: "好，已为你清空自然声，只保留纯净底噪。" }],
  [
    said("声音|音量 … 太大了|小一?点", "小点声|小声一?点|调小音量"),
    { command: "volume_down", message: "好，声音已为你调轻一些。" },
  ],
  [
    said("听不清", "声音|音量 … 大一?点", "大点声|大声一?点|调大音量"),
    { command: "volume_up", message: "好，音量已为你稍稍调大。" },
  ],
  [
    said("暂停(?:一下)?(?:声音|音乐|雨声|白噪音)"),
    { command: "pause_sound", message: "好，声音先停下了。想接着听，说「继续」就好。" },
  ],
  [said("继续播放"), { command: "resume_sound", message: "好，声音继续放着。" }],
  [
    said("(?:关[掉闭]?|停)(?:一下)?(?:声音|音乐|雨声|白噪音)", "把声音关|停止播放|别放了"),
    { command: "stop_sound", message: "好，声音已为你关掉。" },
  ],
];

/** Everyday words for a scene, tried in this order after the scenes' own names. */
const SCENE_ALIASES: [words: RegExp, sceneId: string][] = [
  [/粉红噪|粉噪/, "noise_pink"],
  [/棕色噪|棕噪/, "noise_brown"],
  [/经典白噪|纯白噪/, "noise_white"],
  [/底噪/, "noise_pink"],
  [/车窗雨/, "rain_window"],
  [/水洼雨/, "rain_puddle"],
  [/雨后林/, "forest"],
  [/草野风/, "wind_grass"],
  [/窗缝风/, "wind_chimney"],
  [/海鸥|海边/, "ocean_birds"],
  [/夏雨/, "rain_terrace"],
  [/雷雨|打雷|雷鸣/, "rain_thunder"],
  [/伞下/, "rain_umbrella"],
  [/海浪|潮汐|听海/, "ocean"],
  [/山溪/, "stream"],
  [/小瀑/, "waterfall"],
  [/涧流/, "brook"],
  [/远风/, "wind"],
  [/田园/, "countryside"],
  [/壁炉/, "fireplace"],
  [/篝火|营火/, "campfire"],
  [/炉边/, "hearth"],
  [/火苗/, "fire_loop"],
  [/蟋蟀/, "crickets"],
  [/夏夜/, "night_insects"],
  [/雨夜/, "forest_night"],
  [/瀑布/, "waterfall"],
  [/溪流|流水|小溪/, "stream"],
  [/森林|林间/, "forest"],
  [/虫鸣/, "crickets"],
  [/风声/, "wind"],
  [/炉火/, "fireplace"],
  [/雨/, "rain_terrace"],
];

/**
 * The anchors bind only the first alternative, where goodnight must fill the message apart from
 * the name in front and closing particles. The last three phrases count anywhere, which is how
 * 好吧我要睡了明天见 gets through.
 */
const BEDTIME = new RegExp(
  `^(?:velmo)?[，,]?\\s*(?:${GOODNIGHT})(?:[吧啊哦呀哈呗\\s]|晚安|谢谢你?|velmo)*$|velmo我睡了|准备睡了|我要睡了`,
  "i",
);

export const isBedtimeOneshotIntent = (text: string): boolean => BEDTIME.test(text.trim());

export const matchSoundCommand = (text: string): SoundCommand | null =>
  COMMANDS.find(([asks]) => asks(text.trim()))?.[1] ?? null;

/**
 * Longest names first, so a name that contains a shorter one is found as itself. The copy matters
 * because sort works in place and would reorder the shared list.
 */
const scenesByNameLength = [...soundScenes].sort((a, b) => b.name.length - a.name.length);

export function matchSpecifiedSoundScene(text: string): SoundScene | null {
  // Exact scene names come before everyday words, and those before category labels, which give the
  // first scene of their category.
  const named = scenesByNameLength.find(({ name }) => text.includes(name));
  if (named) return named;
  const alias = SCENE_ALIASES.find(([words]) => words.test(text));
  // A matching alias ends the search: if its scene id is unknown the result is null, and the
  // categories are not tried. The bare 雨 stands last in the list so that 车窗雨 can find its own
  // scene first.
  if (alias) return getSoundScene(alias[1]) ?? null;
  const category = SOUND_SCENE_CATEGORIES.find(({ label }) => text.includes(label));
  return (category && getScenesByCategory(category.id)[0]) ?? null;
}

/**
 * Gives distinct scenes as long as the list itself has no duplicates; a count beyond the list's
 * length returns them all.
 */
export function pickRandomScenes(count: number): SoundScene[] {
  const scenes = [...soundScenes];
  // Shuffles a copy from the end, swapping each place with a random one at or before it. Including
  // the place itself, through last + 1, is what keeps the orders equally likely.
  for (let last = scenes.length - 1; last > 0; last -= 1) {
    const chosen = Math.floor(Math.random() * (last + 1));
    [scenes[last], scenes[chosen]] = [scenes[chosen]!, scenes[last]!];
  }
  return scenes.slice(0, count);
}

/** What a request for sound means: goodnight, a change of the running mix, a mix, one scene, or a choice of scenes. */
export function pickSoundsForRequest(text: string): SoundPlan {
  if (isBedtimeOneshotIntent(text)) {
    return { mode: "bedtime_oneshot", recipe: getRecipeById("deep_rain_night") ?? BUILTIN_RECIPES[0]! };
  }
  // Tried before the mixes, so a message that names a mix and also asks for less volume is a
  // command, and the mix is not started.
  const command = matchSoundCommand(text);
  if (command) return { mode: "command", ...command };
  // "The sea in place of the rain".
  const wanted = text.replace(/^.+换成?/, "");
  // Only what follows the last 换 or 换成 is searched: 把海浪换成雨声 leaves 雨声, so the sound to be replaced
  // cannot match. Something must stand before 换, so 换一批助眠音 stays whole.
  const recipe = findRecipeByNameOrAlias(wanted);
  if (recipe) return { mode: "recipe", recipe };
  const scene = matchSpecifiedSoundScene(wanted);
  // An unrecognised request still gets an answer, five random scenes, so the caller never has to
  // handle an empty plan.
  return scene ? { mode: "single", scene } : { mode: "choice", scenes: pickRandomScenes(OFFERED_SCENES) };
}

/**
 * Copies only the fields a card needs, so the scene's other properties stay out of the payload.
 */
export const toSoundPayloadItem = ({ id, name, description, iconKey, color }: SoundScene): SoundItem => ({
  id,
  name,
  description,
  iconKey,
  color,
});
