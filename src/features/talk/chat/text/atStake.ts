import { adviseOnHealth, careFor } from "@/features/mind/velmo/content/healthAdvice";
import { asksAny } from "@/features/mind/velmo/content/whatIsMeant";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import type { Stake } from "@/features/talk/safety/atStake";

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
/** Somebody may need help at once, and nobody knows with what: it suits who is ill, threatened, lost or beside a fire. */
const MAY_NEED_HELP = [
  "我不放心。要是有危险，别等，先打急救或报警电话。",
  "先别睡，也别一个人扛，叫个人来。不对劲就打急救电话。",
  "这事别等天亮。拿不准，就打急救电话问一声。",
  "我听着不踏实。身边有人就叫一声，有危险先打急救或报警电话。",
];

/** What she says to who has told in several lines of something to which no friend may say yes. */
export function careForStake(
  { lines, help, doctor }: Stake & { lines: readonly string[] },
  said: readonly string[],
): string {
  if (help > doctor) return pickFresh(MAY_NEED_HELP, said);
  const told = lines.join("，");
  const isAsked = asksAny(lines.at(-1) ?? "");
  const known = isAsked ? adviseOnHealth(told, said.at(-1)) : careFor(told, said);
  return known && !said.includes(known) ? known : pickFresh(isAsked ? ASKED : TOLD, said);
}
