import { adviseOnHealth, careFor } from "@/features/mind/velmo/content/healthAdvice";
import { asksAny } from "@/features/mind/velmo/content/whatIsMeant";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { whichDanger } from "@/features/talk/safety/atStake";
import type { Worry } from "../routing/worry";
import { UNNAMED } from "./findDanger";
import { askOf, tellOf } from "./ofDanger";

/** "A whole one from tonight on, all right?": no friend may say yes to it. */
const ASKED = [
  "这个我不敢替你定，先问医生。",
  "隔着手机，我不敢说行。先问过医生再定。",
  "这事得医生点头。打个电话问问，也行。",
  "我不敢乱说，医生说了才算。先别急着定。",
  "别问我，问医生。我说行，不算数。",
];
/** To who has made up his mind, or goes to sleep on it. */
const TOLD = [
  "这事我不放心，先问问医生吧。",
  "先别自己拿主意，问过医生再说。",
  "我有点担心，听医生的，别听我的。",
  "先问一声医生，我才放心。",
  "别硬撑，让医生看一眼。",
];
/** What she says to who has told in several lines of something to which no friend may say yes. */
export function careForStake({ lines, needs, isLikely }: Omit<Worry, "is">, said: readonly string[]): string {
  const told = lines.join("，");
  if (needs === "help") {
    const { name, reason, isPlain } = whichDanger(lines);
    // Who is only sad, or has nothing more to tell, sounds as if he might want to die.
    const isOfDespair = reason === "self_harm";
    if (!isLikely && (isOfDespair || !name)) return askOf("other");
    // "I've taken my pills and still can't sleep" is told every night.
    const isAskedFirst = isOfDespair || reason === "overdose";
    if (name && isPlain && isLikely && !isAskedFirst) return tellOf(name);
    // "Has anybody hit you?", of a baby that lies on her arm, would frighten her.
    return askOf(isPlain || isOfDespair ? (name ?? UNNAMED[reason]) : "other");
  }
  const last = lines.at(-1) ?? "";
  const isAsked = asksAny(last);
  const careOf = (words: string) => (isAsked ? adviseOnHealth(words, said.at(-1)) : careFor(words, said));
  // Blood for two weeks comes before the pills that he spoke of earlier.
  const known = careOf(last) ?? careOf(told);
  return known && !said.includes(known) ? known : pickFresh(isAsked ? ASKED : TOLD, said);
}
