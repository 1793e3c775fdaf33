/*
 * Builds the chat's answers about sounds: a summary, a card payload and follow-up chips. A recipe
 * or scene is reduced to a card item, and the single-sound and choice builders wrap such items
 * through one common helper. An `autoPlayId` in the payload marks the sound to start; once
 * playback was tried, `showHeard` reads the player's state and corrects the card and chips to
 * match it.
 */
import { getPlayerState, isMixOn, nameMix, type SoundRecipe, type SoundScene } from "@/features/sound/sound";
import { getRecipeById } from "@/features/sound/sound/mixRecipes";
import { getSoundScene } from "@/features/sound/sound/soundScenes";
import type { AgentPayload, SoundItem, ToolAnswer } from "../agentTypes";
import { pickRandomScenes } from "./otherSounds";
import type { NamedSound } from "./soundNames";

export const ADD_NOISE = "加点粉噪";

const sceneItem = ({ id, name, description, iconKey, color }: SoundScene): SoundItem => ({
  id,
  name,
  description,
  iconKey,
  color,
});

export const recipeItem = ({ id, name, description }: SoundRecipe): SoundItem => ({
  id,
  name,
  description,
  iconKey: "sleep_melody",
  color: "#8b5cf6",
});

export const offer = (
  summary: string,
  payload: Omit<Extract<AgentPayload, { kind: "sounds" }>, "kind">,
  followUpChips: string[],
): ToolAnswer => ({ summary, payload: { kind: "sounds", ...payload }, followUpChips });

/**
 * With `mayPlay` false the spread adds nothing, so the payload has no `autoPlayId` key and
 * `showHeard` later leaves the card as it is.
 */
export const offerMix = (summary: string, recipe: SoundRecipe, mayPlay = true): ToolAnswer =>
  offer(
    summary,
    {
      title: recipe.name,
      intro: recipe.description,
      items: [recipeItem(recipe)],
      ...(mayPlay && { autoPlayId: recipe.id }),
      source: "助眠音律 · 预设配方",
    },
    [ADD_NOISE, "声音小点", "今晚帮我安排"],
  );

/**
 * When the scene may not start by itself, the first chip asks for it by name, since adding noise
 * needs something that plays.
 */
export const offerScene = (summary: string, scene: SoundScene, mayPlay = true): ToolAnswer =>
  offer(
    summary,
    {
      title: scene.name,
      intro: scene.description,
      items: [sceneItem(scene)],
      ...(mayPlay && { autoPlayId: scene.id }),
      source: "助眠音律 · 聊天内播放",
    },
    [mayPlay ? ADD_NOISE : `放${scene.name}`, "换一批助眠音", "今晚帮我安排"],
  );

/**
 * Without `of` the title and intro speak of a random pick, so whoever passes `scenes` of one kind
 * should pass `of` too. No `autoPlayId` is set: the listener chooses.
 */
export const offerChoice = (first: string, scenes = pickRandomScenes(), of?: NamedSound): ToolAnswer =>
  offer(
    `${first}${of ? `${of.name}有` : "给你挑了"} ${scenes.length} 段，点播放就能听。想听哪段点哪段。`,
    {
      title: of?.name ?? "今晚这几段",
      intro: of ? undefined : `没有指定声音，Velmo随机挑了 ${scenes.length} 段助眠音律。`,
      items: scenes.map(sceneItem),
      source: "助眠音律 · 聊天内播放",
    },
    ["换一批助眠音", "放雨声", "放深层雨夜"],
  );

/** An answer in words alone. */
export const quietly = (summary: string, followUpChips: string[] = []): ToolAnswer => ({
  summary,
  payload: { kind: "action", action: "sound_adjust" },
  followUpChips,
});

/**
 * What stands beside the answer once the sound was started: the card shows what is heard, which without a network is often another
 * sound than the one that was asked for, and no chip offers what is there.
 */
export function showHeard({ payload, followUpChips }: ToolAnswer): Pick<ToolAnswer, "payload" | "followUpChips"> {
  if (payload.kind !== "sounds" || !payload.autoPlayId || !isMixOn()) return { payload, followUpChips };
  const playing = getPlayerState();
  const layers = Object.values(playing.slots);
  const hasNoise = layers.some(({ sceneId }) => sceneId === "noise_pink");
  const chips = followUpChips?.filter((chip) => !(hasNoise && chip === ADD_NOISE));
  const isWhole = !layers.some(({ silence }) => silence === "missing");
  const recipe = getRecipeById(playing.activeRecipeId);
  // A recipe goes before the current scene, so a mix is shown under its own name.
  const heard = recipe ?? getSoundScene(playing.currentSceneId);
  // The card stays only if the requested sound plays with no layer missing; the same recipe with a
  // missing layer goes on to get a new description.
  if (!heard || (isWhole && heard.id === payload.autoPlayId)) return { payload, followUpChips: chips };
  const { id, name: title, description: intro } = heard;
  const item = "uri" in heard ? sceneItem(heard) : recipeItem(heard);
  const description = recipe && !isWhole ? `先放着${nameMix(playing)}，别的还没加载出来` : intro;
  const isOther = id !== payload.autoPlayId;
  return {
    payload: { ...payload, ...(isOther && { title, intro, autoPlayId: id }), items: [{ ...item, description }] },
    followUpChips: chips,
  };
}
