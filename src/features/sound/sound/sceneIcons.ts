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
import type { SceneId } from "./soundScenes";

const ICONS: Readonly<Record<SceneId, KitIcon>> = {
  rain_terrace: CloudRain,
  rain_thunder: CloudLightning,
  rain_window: Droplets,
  rain_puddle: Droplets,
  rain_umbrella: Umbrella,
  stream: Waves,
  waterfall: Waves,
  brook: Waves,
  ocean: Waves,
  ocean_birds: Bird,
  forest: Trees,
  wind: Wind,
  wind_grass: Wind,
  countryside: Trees,
  wind_chimney: Wind,
  fireplace: Flame,
  campfire: Flame,
  hearth: Flame,
  fire_loop: Flame,
  crickets: Bug,
  night_insects: Moon,
  forest_night: Moon,
  noise_pink: Music2,
  noise_brown: Activity,
  noise_white: Activity,
};

export const getSceneIcon = (sceneId: string | null | undefined): KitIcon =>
  (ICONS as Readonly<Record<string, KitIcon>>)[sceneId ?? ""] ?? Music2;
