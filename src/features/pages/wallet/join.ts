import type { Feature } from "@/core/feature";

declare module "@/ui/pages" {
  interface Pages {
    energyWallet: undefined;
  }
}

export const wallet: Feature = { pages: { energyWallet: () => import("./EnergyWalletScreen") } };
