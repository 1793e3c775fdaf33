import { isMemoryActive } from "@/features/mind/memory/memoryOperations";
import { getMemoriesSync } from "@/features/mind/memory/memoryState";
import { getPlayerState, isMixOn, playedMixes, scenesOf } from "@/features/sound/sound";
import { BUILTIN_RECIPES, getRecipeById } from "@/features/sound/sound/mixRecipes";
import { getSoundScene, soundScenes } from "@/features/sound/sound/soundScenes";
import type { SoundRecipe, SoundScene } from "@/features/sound/sound/types";
import { holdsSound } from "./sceneSounds";
import { type Heard, type NamedSound, soundsNamedIn } from "./soundNames";

/** Noise alone covers a noise outside; nobody who wants another sound means it. */
const NATURAL = BUILTIN_RECIPES.filter(({ slots }) => slots.slotA.sceneId);
/** After the mixes, one sound after the other, each unlike the last. */
const SINGLE = [
  ["stream", "forest", "rain_window", "night_insects", "wind", "campfire", "ocean", "brook", "rain_umbrella"],
  ["countryside", "hearth", "waterfall", "crickets", "wind_grass", "rain_puddle", "fireplace", "forest_night"],
].flat();

const DISLIKES = /不(?:喜欢|爱听?|想听|要)|讨厌|[害惧]?怕|受不了|烦|心慌/;

/** What somebody has told Velmo that he doesn't like to hear. */
function disliked(): Heard[] {
  const clauses = getMemoriesSync()
    .filter((memory) => isMemoryActive(memory))
    .flatMap(({ text }) => text.split(/[，,。；;！!\s]+/));
  return clauses
    .filter((clause) => DISLIKES.test(clause))
    .flatMap((clause) => soundsNamedIn(clause).flatMap(({ heard }) => heard ?? []));
}

/** Tells of a scene whether it has nothing in it that the user, or this request, doesn't want. */
function isWelcome(unwanted: readonly NamedSound[] = []): (sceneId: string) => boolean {
  const heard = [...disliked(), ...unwanted.map((sound) => sound.heard)];
  return (sceneId) => !heard.some((sound) => holdsSound(sceneId, sound));
}

const OFFERED_SCENES = 5;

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

export type OtherSound = { recipe: SoundRecipe } | { scene: SoundScene };

const JUST_PLAYED = 4;

/** What comes after the sound that plays: the mixes, then the single sounds, and then the first mix again. */
export function nextSound(): OtherSound {
  const { activeRecipeId, currentSceneId } = getPlayerState();
  const ring = [...NATURAL.map(({ id }) => id), ...SINGLE];
  const place = ring.indexOf(activeRecipeId ?? currentSceneId ?? "");
  const isFit = isWelcome();
  const scenes = (id: string) => scenesOf(getRecipeById(id) ?? { slots: { slotA: { sceneId: id } } });
  const following = [...ring.slice(place + 1), ...ring.slice(0, place + 1)];
  const fitting = following.filter(
    (id) => !scenes(id).some((scene) => !isFit(scene) || (!activeRecipeId && scene === currentSceneId)),
  );
  // What was sent away a moment ago doesn't come back.
  const before = playedMixes()
    .slice(-JUST_PLAYED)
    .map((mix) => scenesOf(mix).join());
  const next = fitting.find((id) => !before.includes(scenes(id).join())) ?? fitting[0];
  const scene = getSoundScene(next);
  return scene ? { scene } : { recipe: getRecipeById(next ?? null) ?? (NATURAL[0] as SoundRecipe) };
}

/** The scenes in which a sound is heard, such as all kinds of rain. */
export const scenesWith = ({ heard }: Pick<NamedSound, "heard">): SoundScene[] =>
  soundScenes.filter(({ id }) => holdsSound(id, heard));

/** "Another rain": one of the same kind that hasn't played yet, or not for the longest time, and no storm. */
export function otherOfKind(sound: Pick<NamedSound, "heard">): SoundScene | undefined {
  const playing = isMixOn() ? scenesOf(getPlayerState()) : [];
  const lastPlayed = ({ id }: SoundScene) => playedMixes().findLastIndex((mix) => scenesOf(mix).includes(id));
  return scenesWith(sound)
    .filter(({ id }) => !playing.includes(id) && !holdsSound(id, "thunder"))
    .toSorted((one, other) => lastPlayed(one) - lastPlayed(other))[0];
}
