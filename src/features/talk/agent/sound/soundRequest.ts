import { getPlayerState, scenesOf } from "@/features/sound/sound";
import { findRecipeByNameOrAlias } from "@/features/sound/sound/mixRecipes";
import { getSoundScene, soundScenes } from "@/features/sound/sound/soundScenes";
import type { SoundRecipe, SoundScene } from "@/features/sound/sound/types";
import { hearSound, wishesFor } from "./hearSound";
import { isHeardNow } from "./mixLayers";
import { otherOfKind, pickRandomScenes, scenesWith } from "./otherSounds";
import { readPlainly } from "./plainWishes";
import { type NamedSound, soundsNamedIn } from "./soundNames";
import { endsSound, type SoundWish } from "./soundWish";

/** What a request for sound means. `manner` is how it is to play: softly, for half an hour. */
export type SoundPlan = { manner: readonly SoundWish[] } & (
  | { mode: "recipe"; recipe: SoundRecipe }
  /** A change of what plays. */
  | { mode: "command"; wishes: readonly SoundWish[] }
  /** `sound` is what was asked for. */
  | { mode: "single"; scene: SoundScene; sound?: NamedSound }
  /** `of` is what they have in common, such as rain, and `missing` a sound that the app hasn't got. */
  | { mode: "choice"; scenes: SoundScene[]; of?: NamedSound; missing?: NamedSound }
);

const MANNERS: readonly SoundWish["do"][] = ["softer", "louder", "loudness", "timer", "untilAsleep"];
const isManner = (wish: SoundWish): boolean => MANNERS.includes(wish.do);

/** Who asks for rain while it rains wants another rain, unless he only says its name. */
const ASKS_FOR_OTHER = /换|别的|其他|另外|不要|不想|不喜欢|不是|有没有|[小轻柔]/;
const ASKS_FOR_SOUND: readonly unknown[] = ["play", "add", "list"];
/** Noise from outside. */
const COVERS = /[盖挡遮罩]|[压顶][住过一]/;

function planWishes(wishes: readonly SoundWish[], message: string): SoundPlan {
  const [first, ...rest] = wishes;
  const manner = rest.filter(isManner);
  const isAll = manner.length === rest.length;
  const sound = first && "sound" in first ? first.sound : undefined;
  if (sound?.heard === null && ASKS_FOR_SOUND.includes(first?.do))
    return { mode: "choice", scenes: pickRandomScenes(), missing: sound, manner };
  if (first?.do === "list") {
    const scenes = sound ? scenesWith(sound) : pickRandomScenes(soundsNamedIn(message));
    return { mode: "choice", scenes, of: sound, manner };
  }
  if (sound && first?.do === "play" && isAll) {
    const other = isHeardNow(sound) && ASKS_FOR_OTHER.test(message) ? otherOfKind(sound) : undefined;
    return { mode: "single", scene: other ?? getSoundScene(sound.sceneId) ?? soundScenes[0]!, sound, manner };
  }
  if (first?.do !== "any" || !isAll) return { mode: "command", wishes, manner: [] };
  // Whoever doesn't care which is given one, and no storm; what is to cover a noise is noise itself. What he names is what he doesn't
  // want: "海浪不要", "外头在下雨，随便放点".
  const [any] = pickRandomScenes([...soundsNamedIn(message), ...soundsNamedIn("雷")], 1);
  const scene = COVERS.test(message) ? getSoundScene("noise_brown") : any;
  return { mode: "single", scene: scene ?? soundScenes[0]!, manner };
}

/** "Off with the rain" ends the night's mix, but leaves the wind to him who has put it beside the rain himself. */
function offWith(asked: SoundWish, text: string): SoundWish {
  const playing = getPlayerState();
  const isOwnMix = !playing.activeRecipeId && scenesOf(playing).length > 1;
  const sound = asked.do === "stop" && isOwnMix ? soundsNamedIn(text).find(isHeardNow) : undefined;
  return sound ? { do: "remove", sound } : asked;
}

/** What a plain phrase asks for, and whatever else its message wants: "quieter, and off in an hour". */
function withTheRest(asked: readonly SoundWish[], message: string): readonly SoundWish[] {
  const all = hearSound(message)?.wishes ?? [];
  const soundOf = (wish: SoundWish) => ("sound" in wish && wish.sound?.heard) || wish.do;
  const isAll = asked.every((wish) => all.some((other) => other.do === wish.do || soundOf(other) === soundOf(wish)));
  const endsLater = asked.some(endsSound) && all.some((wish) => wish.do === "timer" || wish.do === "untilAsleep");
  // "Some sound, for half an hour": whichever he picks.
  return isAll || endsLater ? all : [...asked, ...all.filter(isManner)];
}

/** What a message wants that only the learnt ears took for a request. */
export const planHeard = (message: string): SoundPlan => planWishes(wishesFor(message), message);

/** What a plain request wants, and the message around it: a mix by its name, or whatever else is said to the sound. */
export function planAsked(text: string, message = text): SoundPlan {
  if (readPlainly(message)) return planHeard(message);
  // "The sea in place of the rain".
  const recipe = findRecipeByNameOrAlias(text.replace(/^.+换成?/, ""));
  if (recipe) return { mode: "recipe", recipe, manner: (hearSound(message)?.wishes ?? []).filter(isManner) };
  const asked = wishesFor(text).map((wish) => offWith(wish, text));
  return planWishes(text === message ? asked : withTheRest(asked, message), message);
}
