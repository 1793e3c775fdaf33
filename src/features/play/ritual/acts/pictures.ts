import desk from "@assets/garden/night-post-desk-v3.webp";
import moonStamp from "@assets/garden/night-post-stamp-v2.webp";
import bottle from "@assets/garden/seal-bottle-empty-v5.webp";
import sealSeed from "@assets/garden/seal-seed-orb-v5.webp";
import waxStamp from "@assets/garden/seal-wax-stamp-v3.webp";
import { type PlantArt, seedThumbArt } from "@/features/play/garden/art/plantArt";
import type { ActScript } from "./script";

interface ActPictures {
  /** The object's picture; without one the seed lies on a plate. */
  vessel?: PlantArt;
  stamp?: PlantArt;
  /** The seed on the last view. */
  seed: PlantArt;
}

const art = (picture: PlantArt["source"]): PlantArt => ({ source: picture, defaultSource: picture });
const BOTTLE = { vessel: art(bottle), stamp: art(waxStamp), seed: art(sealSeed) };
const DESK = { vessel: art(desk), stamp: art(moonStamp) };

/** Every picture of the acts has its name here. */
export function picturesOf({ vessel, seedId }: Pick<ActScript, "vessel" | "seedId">): ActPictures {
  if (vessel === "bottle") return BOTTLE;
  const seed = seedThumbArt(seedId);
  return vessel === "desk" ? { ...DESK, seed } : { seed };
}
