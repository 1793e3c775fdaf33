import { cutText } from "@/core/cutText";
import { RESIDUE_CUSTOM_MAX_LEN } from "@/features/mind/seeds/cards";

/** What counts of a line that is typed. */
export const lineOf = (typed: string): string => cutText(typed.trim(), RESIDUE_CUSTOM_MAX_LEN);

/**
 * What stays in the field. Pinyin at its end may still become characters and takes more room than they do: it is cut only
 * once it has.
 */
export function fittingText(typed: string): string {
  const settled = typed.replace(/[a-z' ’]+$/i, "");
  return settled.length < RESIDUE_CUSTOM_MAX_LEN ? typed : cutText(typed, RESIDUE_CUSTOM_MAX_LEN);
}
