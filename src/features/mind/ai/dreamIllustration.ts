/*
 * Plans the scenes of a dream and then makes one captioned picture for each, strictly in turn. A
 * scene that gets no painting from the server is drawn locally from its sceneText, so a failed
 * painting never leaves a gap among the panels.
 */
import { generateDreamImage } from "./dreamImageClient";
import { planDreamStoryboard } from "./dreamStoryboard";
import { proceduralDreamImageUri } from "./proceduralDream";
import { DREAM_PANEL_COUNT, SINGLE_MOMENT_SUFFIX, SINGLE_PAINTING_PREFIX } from "./prompts/dreams";
import { holdOwner } from "./sameOwner";

export interface DreamPanel {
  caption: string;
  /** The server's painting, or a picture of our own as a data address. */
  imageUri: string;
  prompt: string;
}

export interface DreamIllustration {
  panels: DreamPanel[];
  source: "siliconflow" | "procedural";
  /** The scenes were chosen by rules. */
  isFallback: boolean;
}

/**
 * Keeps the seeds of one dream apart yet repeatable: a base of 1000 gives 1000, 1997 and 2994.
 */
const SEED_STEP = 997;

/** Three paintings of a dream, one after another; together they may take minutes. */
export async function generateDreamIllustration(
  dream: string,
  mood: string,
  imagery: readonly string[] = [],
  seedBase: number = Date.now(),
  onProgress?: (position: number, count: number, caption: string) => void,
): Promise<DreamIllustration> {
  // Taken before the planning, so that a change of owner during that wait is noticed too.
  const isSameOwner = await holdOwner();
  const { plan, isFallback } = await planDreamStoryboard(dream, mood, imagery);
  const panels: DreamPanel[] = [];
  let source: DreamIllustration["source"] = "procedural";
  for (const [index, { caption, sceneText, prompt }] of plan.scenes.entries()) {
    onProgress?.(index + 1, DREAM_PANEL_COUNT, caption);
    const seed = seedBase + index * SEED_STEP;
    const order = [SINGLE_PAINTING_PREFIX, plan.style, prompt, SINGLE_MOMENT_SUFFIX].join(". ");
    // Asked anew for every scene: once the owner has changed, the remaining scenes are drawn
    // locally and no further request goes out.
    const painting = isSameOwner() ? await generateDreamImage(order, seed) : null;
    // One painting from the server is enough to set the source for the whole set, even if other
    // panels are drawn locally.
    if (painting) source = "siliconflow";
    const imageUri = painting ?? proceduralDreamImageUri(sceneText, mood, imagery, seed);
    panels.push({ caption, imageUri, prompt });
  }
  return { panels, source, isFallback };
}
