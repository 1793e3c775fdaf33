import { type SceneId, soundScenes } from "@/features/sound/sound/soundScenes";
import type { SoundScene } from "@/features/sound/sound/types";
import type { Heard } from "./soundNames";

/** What one hears in each scene. Each is a single recording: nothing can be taken out of it. */
const HEARD_IN: Readonly<Record<SceneId, readonly Heard[]>> = {
  rain_terrace: ["rain"],
  rain_thunder: ["rain", "thunder"],
  rain_window: ["rain"],
  rain_puddle: ["rain"],
  rain_umbrella: ["rain"],
  stream: ["stream"],
  waterfall: ["waterfall", "stream"],
  brook: ["stream"],
  ocean: ["sea"],
  ocean_birds: ["sea", "gulls", "birds"],
  forest: ["forest"],
  wind: ["wind"],
  wind_grass: ["wind"],
  countryside: ["wind", "insects", "birds"],
  wind_chimney: ["wind"],
  fireplace: ["fire"],
  campfire: ["fire"],
  hearth: ["fire"],
  fire_loop: ["fire"],
  crickets: ["insects"],
  night_insects: ["insects", "wind"],
  forest_night: ["rain"],
  noise_pink: ["noise"],
  noise_brown: ["noise"],
  noise_white: ["noise"],
};

export const heardIn = (sceneId: string | undefined): readonly Heard[] =>
  (HEARD_IN as Readonly<Record<string, readonly Heard[]>>)[sceneId ?? ""] ?? [];

export const holdsSound = (sceneId: string | undefined, heard: Heard | null): boolean =>
  heard !== null && heardIn(sceneId).includes(heard);

/** Whether a scene holds this sound and nothing else. */
export const isOnly = (sceneId: string | undefined, heard: Heard | null): boolean =>
  holdsSound(sceneId, heard) && heardIn(sceneId).length === 1;

/** The scene that has most in common with another one, but not this sound. */
export function nearestWithout(sceneId: string | undefined, heard: Heard | null): SoundScene | undefined {
  const shared = ({ id }: SoundScene) => heardIn(id).filter((sound) => heardIn(sceneId).includes(sound)).length;
  return soundScenes
    .filter((scene) => scene.id !== sceneId && shared(scene) > 0 && !holdsSound(scene.id, heard))
    .toSorted((one, other) => shared(other) - shared(one))[0];
}
