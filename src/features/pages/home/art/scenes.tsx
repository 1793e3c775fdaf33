/*
 * Ties each scene name from the palettes to a function that turns a brush into a picture. The
 * Record over Scene makes a palette without a drawing here a type error.
 */
import type { ReactNode } from "react";
import { Device, Expert, Meditation, Monitor, MorningCheckIn, SleepShop, SleepStory, WhiteNoise } from "./dayScenes";
import { Chapter7, DreamInterpret, DreamRecord, Garden, Pressure, Standin } from "./dreamScenes";
import type { Brush, Scene } from "./palettes";

export const SCENES: Record<Scene, (brush: Brush) => ReactNode> = {
  white_noise: WhiteNoise,
  sleep_shop: SleepShop,
  meditation: Meditation,
  morning_checkin: MorningCheckIn,
  expert: Expert,
  sleep_story: SleepStory,
  device: Device,
  monitor: Monitor,
  chapter7: Chapter7,
  pressure: Pressure,
  garden: Garden,
  standin: Standin,
  dream_record: DreamRecord,
  dream_interpret: DreamInterpret,
};
