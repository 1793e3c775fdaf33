/*
 * Registers the pressure room as a page whose code loads on demand.
 */
import type { Feature } from "@/core/feature";

declare module "@/ui/pages" {
  interface Pages {
    pressureRoom: undefined;
  }
}

export const pressure: Feature = {
  pages: { pressureRoom: () => import("./room/PressureSmashRoom") },
};
