/*
 * Joins each act row with its event from the pool into one flat act, once, when the module is
 * loaded. Lookups and lists then read from that finished array.
 */
import { RESIDUE_CUSTOM_MAX_LEN } from "@/features/mind/seeds/cards";
import { getNightEventById } from "@/features/mind/seeds/events";
import { ACT_ROWS } from "./actRows";
import type { ActRow, NightRitualAct } from "./types";

/**
 * The guides spell out sixteen characters in words, and a test expects that wording, so a new
 * limit means new texts as well.
 */
export const RITUAL_CUSTOM_MAX_LEN = RESIDUE_CUSTOM_MAX_LEN;
/**
 * The same object closes the card list of each act built here.
 */
const OTHER = { id: "other", title: "其它", body: "点开后自己写一句，再放上去。" };

function buildAct({ eventId, vessel, accent, guides, labels, cards }: ActRow): NightRitualAct {
  const event = getNightEventById(eventId);
  // Runs while the module loads, so a row without its event stops the import instead of failing
  // later in an act.
  if (!event) throw new Error(`missing pool ${eventId}`);
  const { name, verb, seedId, seedName, seedStageReady, blurb } = event;
  // Guides and labels are taken by position: a row that swaps two of them shows the wrong text at
  // that step.
  const [pickGuide, pickOtherGuide, dropGuide, holdGuide] = guides;
  const [pickCta, dropCta, chipHint, holdIdle, holdBusy] = labels;
  return {
    ...{ eventId, code: eventId.toLowerCase(), name, verb, seedId, seedName, seedStageReady, blurb, vessel, accent },
    ...{ pickGuide, pickOtherGuide, dropGuide, holdGuide, pickCta, dropCta, chipHint, holdIdle, holdBusy },
    cards: [...cards.map(([id, title, body]) => ({ id, title, body })), OTHER],
  };
}

export const NIGHT_RITUAL_ACTS: readonly NightRitualAct[] = ACT_ROWS.map(buildAct);

/**
 * Gives undefined for E01 and E02 as for unknown ids; actScriptOf passes that on as "no script".
 */
export const getNightRitualAct = (eventId: string): NightRitualAct | undefined =>
  NIGHT_RITUAL_ACTS.find((act) => act.eventId === eventId);

/**
 * A new array each time, so a caller may sort it without disturbing the shared one; the acts
 * inside are the same objects.
 */
export const listNightRitualActs = (): NightRitualAct[] => [...NIGHT_RITUAL_ACTS];
