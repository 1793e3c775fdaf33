import prologue from "@assets/garden/quest-0.webp";
import corridor from "@assets/garden/quest-1.webp";
import station from "@assets/garden/quest-2.webp";
import greenhouse from "@assets/garden/quest-3.webp";
import patrol from "@assets/garden/quest-4.webp";
import checkpoint from "@assets/garden/quest-5.webp";
import archive from "@assets/garden/quest-6.webp";
import observatory from "@assets/garden/quest-7.webp";

/** The scenes' pictures by their evening. */
export const SCENE_PICTURES = [prologue, corridor, station, greenhouse, patrol, checkpoint, archive, observatory];
