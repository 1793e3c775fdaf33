import { isCareful } from "@/core/quiet";
import { hearKinds } from "./hearTalk";
import type { Listened } from "./listen";
import type { SaidKind } from "./saidKinds";

/** From so likely on he asks where he was. */
const ASKS_WHERE = 0.6;
/** "I'll just get the door" isn't what he was telling. */
const ASIDE: ReadonlySet<SaidKind> = new Set(["hello", "bye", "thanks", "yes", "away", "stops", "scolds", "aboutyou"]);
const CLAUSE = /[^。！!？?；;，,、…\s]+/g;
/** A shorter one reminds of nothing, and a longer one is no reminder. */
const LEAST = 3;
const MOST = 18;

/** "刚才说到哪了": the end of what he was telling, in his own words; null where he asks for hers, or has told nothing yet. */
export function remindOfThread({ shares }: Listened, told: readonly string[]): string | null {
  const asked = told.at(-1) ?? "";
  if (isCareful() || (shares.get("lostThread") ?? 0) < ASKS_WHERE || /[你妳您]/.test(asked)) return null;
  const earlier = told.slice(0, -1);
  const kinds = hearKinds(earlier);
  const last = earlier.findLast((_, at) => !ASIDE.has(kinds[at]?.kind ?? "yes"));
  const part = (last?.match(CLAUSE) ?? []).findLast(({ length }) => length >= LEAST && length <= MOST);
  return part ? `说到「${part}」。` : null;
}
