import hero from "@assets/sound-art/sound-hero-rain-night.jpg";
import oceanBreeze from "@assets/sound-art/sound-recipe-ocean-breeze.jpg";
import warmHearth from "@assets/sound-art/sound-recipe-warm-hearth.jpg";
import brook from "@assets/sound-art/sound-scene-brook.jpg";
import campfire from "@assets/sound-art/sound-scene-campfire.jpg";
import countryside from "@assets/sound-art/sound-scene-countryside.jpg";
import crickets from "@assets/sound-art/sound-scene-crickets.jpg";
import fireLoop from "@assets/sound-art/sound-scene-fire-loop.jpg";
import fireplace from "@assets/sound-art/sound-scene-fireplace.jpg";
import forest from "@assets/sound-art/sound-scene-forest.jpg";
import forestNight from "@assets/sound-art/sound-scene-forest-night.jpg";
import hearth from "@assets/sound-art/sound-scene-hearth-recipe.jpg";
import nightInsects from "@assets/sound-art/sound-scene-night-insects.jpg";
import noiseBrown from "@assets/sound-art/sound-scene-noise-brown.jpg";
import noiseMask from "@assets/sound-art/sound-scene-noise-mask.jpg";
import noisePink from "@assets/sound-art/sound-scene-noise-pink.jpg";
import noiseWhite from "@assets/sound-art/sound-scene-noise-white.jpg";
import ocean from "@assets/sound-art/sound-scene-ocean.jpg";
import oceanBirds from "@assets/sound-art/sound-scene-ocean-birds.jpg";
import rainPuddle from "@assets/sound-art/sound-scene-rain-puddle.jpg";
import rainTerrace from "@assets/sound-art/sound-scene-rain-terrace.jpg";
import rainThunder from "@assets/sound-art/sound-scene-rain-thunder.jpg";
import rainUmbrella from "@assets/sound-art/sound-scene-rain-umbrella.jpg";
import rainWindow from "@assets/sound-art/sound-scene-rain-window.jpg";
import stream from "@assets/sound-art/sound-scene-stream.jpg";
import waterfall from "@assets/sound-art/sound-scene-waterfall.jpg";
import wind from "@assets/sound-art/sound-scene-wind.jpg";
import windChimney from "@assets/sound-art/sound-scene-wind-chimney.jpg";
import windGrass from "@assets/sound-art/sound-scene-wind-grass.jpg";
import type { ImageSourcePropType } from "react-native";
import { type SceneId, soundScenes } from "@/features/sound/sound/soundScenes";

type Art = ImageSourcePropType;

const SCENES: Readonly<Record<SceneId, Art>> = {
  rain_terrace: rainTerrace,
  rain_thunder: rainThunder,
  rain_window: rainWindow,
  rain_puddle: rainPuddle,
  rain_umbrella: rainUmbrella,
  stream: stream,
  waterfall: waterfall,
  brook: brook,
  ocean: ocean,
  ocean_birds: oceanBirds,
  forest: forest,
  wind: wind,
  wind_grass: windGrass,
  countryside: countryside,
  wind_chimney: windChimney,
  fireplace: fireplace,
  campfire: campfire,
  hearth: hearth,
  fire_loop: fireLoop,
  crickets: crickets,
  night_insects: nightInsects,
  forest_night: forestNight,
  noise_pink: noisePink,
  noise_brown: noiseBrown,
  noise_white: noiseWhite,
};

const RECIPES: Readonly<Record<string, Art>> = {
  deep_rain_night: hero,
  noise_mask: noiseMask,
  warm_hearth: warmHearth,
  ocean_breeze: oceanBreeze,
};

type Id = string | null | undefined;

export const DEFAULT_HERO_ART: Art = hero;
export const getSceneArt = (sceneId: Id): Art => (SCENES as Readonly<Record<string, Art>>)[sceneId ?? ""] ?? hero;
export const getRecipeArt = (recipeId: Id): Art => RECIPES[recipeId ?? ""] ?? hero;

export const missingSceneArtIds = (): string[] => soundScenes.map(({ id }) => id).filter((id) => !(id in SCENES));
