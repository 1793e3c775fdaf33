/*
 * Adds the two wallet pages to the page types and loads each screen on demand.
 */
import type { Feature } from "@/core/feature";

declare module "@/ui/pages" {
  interface Pages {
    energyWallet: undefined;
    energyLeaderboard: undefined;
  }
}

export const wallet: Feature = {
  pages: {
    energyWallet: () => import("./EnergyWalletScreen"),
    energyLeaderboard: () => import("./EnergyLeaderboardScreen"),
  },
};
