import type { StandinReport } from "@/features/mind/dreams/proxy/types";

type Needed = "title" | "acts" | "keywords" | "imageUris" | "panelCaptions";
type Optional = Exclude<
  keyof StandinReport,
  Needed | "id" | "revealedAt" | "seriesEpisode" | "rareEventId" | "mergedToDiary" | "mergeText" | "isPosted"
>;

/** The letter as the conversation holds it: a copy, whose later parts older apps didn't know. */
export interface StandinLetter extends Pick<StandinReport, Needed>, Partial<Pick<StandinReport, Optional>> {
  reportId: string;
}

/** A dream that the user recorded. */
export interface DreamRecord {
  text: string;
  mood: string;
  imageUris: string[];
  panelCaptions?: string[];
  entryId?: string;
}
