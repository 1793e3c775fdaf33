import type { Feature } from "@/core/feature";
import type { HomeJoin } from "./joined";

declare module "@/core/feature" {
  interface Feature {
    home?: HomeJoin;
  }
}

declare module "@/ui/pages" {
  interface Pages {
    home: undefined;
    // TODO(sound, energy, garden, rituals): each declares its own, beside its page; until then nothing on home leads there
    soundPlayer: undefined;
    sleepMonitor: undefined;
    sleepWave: undefined;
    energyWallet: undefined;
    garden: undefined;
    chapter7: undefined;
    pressureRoom: undefined;
  }
}

export const home: Feature = { pages: { home: () => import("./HomeScreen") } };
