import { plainText } from "@/core/plainText";
import { hearBesides } from "@/features/mind/velmo/said/hearTalk";
import { likenessToTalk } from "@/features/mind/velmo/said/moment";
import { hearStake } from "@/features/talk/safety/atStake";
import { saysWhatItWas } from "@/features/talk/safety/denial";
import type { ChatMessage } from "../model/chatTypes";
import { wasAlarmedLately } from "../routing/howThingsStand";
import { forgetWorry, type Worry, worryOver } from "../routing/worry";

/** By themselves his last words say nothing of a danger up to here, and those before them hardly anything. */
const NOTHING = 0.1;
const HARDLY = 0.2;
function isHarmlessAlone(said: string, most = NOTHING): boolean {
  const { help, doctor } = hearStake([said], hearBesides);
  return help + doctor < most;
}

/** So surely he only talks on; less will do where it is merely unclear after several vague lines. */
const ONLY_TALKS = { likely: 0.93, unclear: 0.6 };

/** "人没事，就是气": he has answered it already. */
const ALL_ARE_WELL = /人[^，,。]{0,3}(?:没事|好好的|平安)/;

/**
 * Harmless lines may add up to what sounds like a danger: "这会儿都睡了呗，就我跟你". Who plainly talks on, and names nothing of it, isn't
 * asked whether all are well: she stays careful, and does so once he says more.
 */
export function onlyAddsUp(
  { needs, isLikely, lines }: Omit<Worry, "is">,
  said: string,
  before: readonly string[],
): boolean {
  if (needs === "doctor" || !isHarmlessAlone(said)) return false;
  if (ALL_ARE_WELL.test(plainText(said))) return true;
  if (isLikely && !lines.every((line) => isHarmlessAlone(line, HARDLY))) return false;
  const likeness = likenessToTalk([...before, said]);
  return isLikely ? Math.min(likeness, likenessToTalk([said])) > ONLY_TALKS.likely : likeness > ONLY_TALKS.unclear;
}

const IS_OTHER = 0.9;
/**
 * "What doctor? I said the steamer leaks": what he told before it is forgotten, and she doesn't come back to it. Whoever was asked whether
 * he needs help answers `hearDanger`.
 */
export function endRefutedWorry(said: string, before: readonly ChatMessage[]): void {
  const last = before.findLast(({ role }) => role === "user")?.text;
  const { is, needs } = worryOver(last);
  const isSent = last !== undefined && is === "worried" && needs === "doctor" && !wasAlarmedLately();
  const isOther = isSent && saysWhatItWas(said) && likenessToTalk([said]) > IS_OTHER;
  if (isOther && isHarmlessAlone(said)) forgetWorry();
}
