import { isCareful } from "@/core/quiet";
import { findWhatCounts, hasTakenUp } from "./answers/takeUp";
import type { Listened } from "./listen";
import { shareOf } from "./moment";
import { enoughOf, goesAfter } from "./pickAnswer";
import { weighAll } from "./worth";

/** From so likely on he lies awake. */
const MAY_LIE_AWAKE = 0.2;
/** To who asked her something any answer may be better than a sound, but not his own question: "刘海怪齐啊。" */
const LEAST = 0;

/** A part of his message, where that is worth more than a sound; never to who lies awake: the hour is the last thing that he wants to hear. */
export function sayBack(
  heard: Listened,
  told: readonly string[],
  said: readonly string[],
): { text: string; worth: number } | null {
  const message = told.at(-1) ?? "";
  const liesAwake = shareOf(heard.moment.heard, ["awake"]) >= MAY_LIE_AWAKE;
  if (isCareful() || heard.moment.isLoss || liesAwake || hasTakenUp(told.slice(0, -1), said)) return null;
  const part = findWhatCounts(message);
  if (!part || said.includes(part.text) || !goesAfter(said.at(-1) ?? "", part.text)) return null;
  const { ofAnswer, ofPart } = weighAll(heard);
  const worth = ofPart(message, part);
  return worth >= Math.max(LEAST, enoughOf(heard, ofAnswer("listen"))) ? { text: part.text, worth } : null;
}
