import brownNoise from "@assets/sounds/noise-brown.wav";
import pinkNoise from "@assets/sounds/noise-pink.wav";
import whiteNoise from "@assets/sounds/noise-white.wav";
import type { BundledSound } from "@/platform/audio.types";
import type { SoundCategoryId, SoundScene, SoundSceneCategory } from "./types";

const LIBRARY = (process.env.EXPO_PUBLIC_SOUND_LIBRARY_URL ?? "https://sounds.velmo.example").replace(/\/$/, "");

const soundLibraryAddress = (number: number): string => `${LIBRARY}/UPLOAD/mp3/${String(number).padStart(4, "0")}.mp3`;

export const SOUND_SCENE_CATEGORIES: readonly SoundSceneCategory[] = [
  { id: "rain", label: "雨声" },
  { id: "water", label: "流水" },
  { id: "nature", label: "自然" },
  { id: "fire", label: "篝火" },
  { id: "night", label: "夜鸣" },
  { id: "noise", label: "底噪" },
];

type NoiseColor = "pink" | "brown" | "white";

const NOISE_FILES: Record<NoiseColor, BundledSound> = {
  pink: { resource: pinkNoise },
  brown: { resource: brownNoise },
  white: { resource: whiteNoise },
};

type Row = [string, string, SoundCategoryId, string, number | NoiseColor, number, string, string];

// The order is that of every screen.
const ROWS = [
  ["rain_terrace", "夏雨", "rain", "rain_terrace", 1019, 157, "#60a5fa", "暴雨落在露台，节奏均匀"],
  ["rain_thunder", "雷雨", "rain", "zap", 124, 42, "#6366f1", "大雨与远处雷鸣"],
  ["rain_window", "车窗雨", "rain", "rain_window", 1295, 73, "#818cf8", "雨滴敲打车窗，适合窝在被里"],
  ["rain_puddle", "水洼雨", "rain", "rain_puddle", 1290, 78, "#38bdf8", "大滴雨点打在水洼上"],
  ["rain_umbrella", "伞下", "rain", "rain_umbrella", 2679, 31, "#7dd3fc", "伞面上的细雨声"],
  ["stream", "山溪", "water", "sound_waterfall", 823, 96, "#2dd4bf", "山间小溪潺潺"],
  ["waterfall", "小瀑", "water", "sound_brook", 507, 28, "#14b8a6", "旧磨坊旁的小瀑布"],
  ["brook", "涧流", "water", "sound_stream", 864, 84, "#0d9488", "清浅溪流，白噪音感"],
  ["ocean", "海浪", "water", "sound_ocean_birds", 266, 57, "#0ea5e9", "潮水轻拍沙滩"],
  ["ocean_birds", "海边", "water", "sound_ocean", 267, 57, "#0284c7", "海浪与海鸥远鸣"],
  ["forest", "雨后林", "nature", "sound_forest", 555, 29, "#10b981", "雨停后的森林夜境"],
  ["wind", "远风", "nature", "sound_wind_grass", 595, 89, "#94a3b8", "远处传来的风声"],
  ["wind_grass", "草野风", "nature", "sound_wind", 908, 85, "#a3e635", "风吹过草叶的沙沙声"],
  ["countryside", "田园", "nature", "sound_countryside", 97, 111, "#84cc16", "风、虫鸣与远处鸟叫"],
  ["wind_chimney", "窗缝风", "nature", "sound_wind_chimney", 147, 105, "#cbd5e1", "窗外微风，室内安心"],
  ["fireplace", "壁炉", "fire", "sound_fireplace", 2857, 45, "#f59e0b", "温暖壁炉噼啪声"],
  ["campfire", "篝火", "fire", "sound_campfire", 987, 38, "#ea580c", "户外篝火噼啪"],
  ["hearth", "炉边", "fire", "sound_hearth", 30, 62, "#f97316", "封闭式 hearth 低语火焰"],
  ["fire_loop", "火苗", "fire", "sound_fire_loop", 3322, 36, "#fb923c", "易循环的火焰 Foley"],
  ["crickets", "蟋蟀", "night", "sound_cricket", 1020, 37, "#a855f7", "夏夜蟋蟀独唱"],
  ["night_insects", "夏夜", "night", "sound_night_insects", 1470, 152, "#6366f1", "虫鸣、微风与远处路声"],
  ["forest_night", "雨夜", "night", "sound_forest_night", 621, 67, "#4f46e5", "冬夜雨后，远处路声"],
  ["noise_pink", "粉红噪声", "noise", "sleep_melody", "pink", 8, "#f472b6", "柔和平衡，接近细雨拂面"],
  [
    "noise_brown",
    "棕色噪声",
    "noise",
    "sound_wind",
    "brown",
    8,
    "#a78bfa",
    "低沉底噪，像远雷或海潮；用来盖住杂音，不是没声音",
  ],
  ["noise_white", "经典白噪", "noise", "droplet", "white", 8, "#9ca3af", "全频均衡，均匀平整，适合白天专注或轻度助眠"],
] as const satisfies readonly Row[];
export type SceneId = (typeof ROWS)[number][0];

export const soundScenes: readonly SoundScene[] = ROWS.map(
  ([id, name, category, iconKey, source, duration, color, description]) => ({
    id,
    name,
    iconKey,
    description,
    color,
    uri: typeof source === "number" ? soundLibraryAddress(source) : NOISE_FILES[source],
    duration,
    category,
  }),
);

const byId = new Map(soundScenes.map((scene) => [scene.id, scene]));

export const getSoundScene = (id: string | null | undefined): SoundScene | undefined => byId.get(id ?? "");
export const getScenesByCategory = (category: string): SoundScene[] =>
  soundScenes.filter((scene) => scene.category === category);

export interface NoiseSource {
  id: string;
  name: string;
  colorType: NoiseColor;
  description: string;
  color: string;
  assetModule: BundledSound;
  duration: number;
}

const noiseSource = (colorType: NoiseColor, name: string, color: string, description: string): NoiseSource => ({
  id: `noise_${colorType}`,
  name,
  colorType,
  description,
  color,
  assetModule: NOISE_FILES[colorType],
  duration: 8,
});

export const NOISE_SOURCES: Record<NoiseColor, NoiseSource> = {
  pink: noiseSource("pink", "粉红噪声", "#F472B6", "柔和平衡，低频能量饱满，贴近细雨拂面"),
  brown: noiseSource("brown", "棕色噪声", "#A78BFA", "低沉底噪，像远雷或海潮；用来盖住环境杂音，不是没声音"),
  white: noiseSource("white", "经典白噪", "#9CA3AF", "全频均衡，均匀平整，适合白天专注或轻度助眠"),
};

export const resolveNoiseAsset = (colorType: string): BundledSound =>
  colorType === "pink" || colorType === "brown" ? NOISE_FILES[colorType] : NOISE_FILES.white;

export const getNoiseSource = (key: string): NoiseSource | undefined =>
  Object.values(NOISE_SOURCES).find(({ id, colorType }) => key === id || key === colorType);

export const isNoiseSource = (sceneId: string): boolean =>
  Object.values(NOISE_SOURCES).some(({ id }) => id === sceneId);
