import type { Feature } from "@/core/feature";

declare module "@/ui/pages" {
  interface Pages {
    soundPlayer: undefined;
    sleepWave: undefined;
  }
}

export const soundPages: Feature = {
  pages: { soundPlayer: () => import("./SoundPlayerScreen"), sleepWave: () => import("./SleepWaveScreen") },
};
