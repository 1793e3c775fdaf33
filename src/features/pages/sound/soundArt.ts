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
import { soundScenes } from "@/features/sound/sound/soundScenes";
import type { KitIcon } from "@/ui";
import {
  Activity,
  Bird,
  Bug,
  CloudLightning,
  CloudRain,
  Droplets,
  Flame,
  Moon,
  Music2,
  Trees,
  Umbrella,
  Waves,
  Wind,
} from "@/ui/lineIcons";

type Art = ImageSourcePropType;

const SCENES: Readonly<Record<string, readonly [picture: Art, icon: KitIcon]>> = {
  rain_terrace: [rainTerrace, CloudRain],
  rain_thunder: [rainThunder, CloudLightning],
  rain_window: [rainWindow, Droplets],
  rain_puddle: [rainPuddle, Droplets],
  rain_umbrella: [rainUmbrella, Umbrella],
  stream: [stream, Waves],
  waterfall: [waterfall, Waves],
  brook: [brook, Waves],
  ocean: [ocean, Waves],
  ocean_birds: [oceanBirds, Bird],
  forest: [forest, Trees],
  wind: [wind, Wind],
  wind_grass: [windGrass, Wind],
  countryside: [countryside, Trees],
  wind_chimney: [windChimney, Wind],
  fireplace: [fireplace, Flame],
  campfire: [campfire, Flame],
  hearth: [hearth, Flame],
  fire_loop: [fireLoop, Flame],
  crickets: [crickets, Bug],
  night_insects: [nightInsects, Moon],
  forest_night: [forestNight, Moon],
  noise_pink: [noisePink, Music2],
  noise_brown: [noiseBrown, Activity],
  noise_white: [noiseWhite, Activity],
};

const RECIPES: Readonly<Record<string, Art>> = {
  deep_rain_night: hero,
  noise_mask: noiseMask,
  warm_hearth: warmHearth,
  ocean_breeze: oceanBreeze,
};

type Id = string | null | undefined;

export const DEFAULT_HERO_ART: Art = hero;
export const getSceneArt = (sceneId: Id): Art => SCENES[sceneId ?? ""]?.[0] ?? hero;
export const getRecipeArt = (recipeId: Id): Art => RECIPES[recipeId ?? ""] ?? hero;
export const getSceneIcon = (sceneId: Id): KitIcon => SCENES[sceneId ?? ""]?.[1] ?? Music2;

export const missingSceneArtIds = (): string[] => soundScenes.map(({ id }) => id).filter((id) => !(id in SCENES));
