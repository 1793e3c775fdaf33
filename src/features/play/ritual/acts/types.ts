import type { NightEvent, ResidueCard } from "@/features/mind/seeds/types";

/** One act as it is written down: guides for picking, for a line of one's own, for the drop and for the hold. */
export interface ActRow {
  eventId: string;
  vessel: string;
  accent: string;
  guides: readonly [pick: string, pickOther: string, drop: string, hold: string];
  labels: readonly [pickCta: string, dropCta: string, chipHint: string, holdIdle: string, holdBusy: string];
  cards: readonly (readonly [id: string, title: string, body: string])[];
}

export interface NightRitualAct
  extends Pick<NightEvent, "name" | "verb" | "seedId" | "seedName" | "seedStageReady" | "blurb"> {
  eventId: string;
  /** Names its pictures: "e03". */
  code: string;
  /** What can be picked; the last card is "other". */
  cards: readonly ResidueCard[];
  vessel: string;
  accent: string;
  pickGuide: string;
  pickOtherGuide: string;
  pickCta: string;
  dropGuide: string;
  dropCta: string;
  chipHint: string;
  holdGuide: string;
  holdIdle: string;
  holdBusy: string;
}
