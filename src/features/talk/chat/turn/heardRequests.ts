import { plainText } from "@/core/plainText";
import { isSurelyTalk } from "@/features/mind/velmo/said/moment";
import { mayAskOfNight } from "@/features/talk/agent/nights/nightQuestion";
import { hearRequest } from "@/features/talk/agent/requests/learnt/hearRequest";
import type { HeardRequest } from "@/features/talk/agent/requests/learnt/requestLabels";

/** How sure the ear must be to leave an open question. */
export const SURE = 0.7;

/** "I can't get my tasks done" is said of work; tonight's are asked for. */
const OF_WORK = /任务[^，,。]{0,6}(?:[做写干弄搞]不?完|太[多重难]|[好很]多|堆|压)/;
const ASKS = /今[晚夜]|睡前|能量|打卡|[吗么没嘛不呢？?]$|哪|几|什么|啥|多少|怎|咋/;

/** Who only tells how he sleeps asks for no night, and whoever talks of something quite different wants nothing. */
function isMeant({ label }: HeardRequest, text: string): boolean {
  // "Let's leave that" is talk, too.
  if (label !== "leave" && isSurelyTalk(text)) return false;
  if (label === "tasks") return !OF_WORK.test(plainText(text)) || ASKS.test(plainText(text));
  return (label !== "last_night" && label !== "nights") || mayAskOfNight(text);
}

let last: { text: string; heard: HeardRequest | null } | undefined;

/** What the learnt ear takes a message for. On its way to the answer a message is asked about several times, and heard once. */
export function findRequest(text: string): HeardRequest | null {
  if (last?.text !== text) last = { text, heard: hearRequest(text) };
  const { heard } = last;
  return heard && isMeant(heard, text) ? heard : null;
}

/** From here on the ear is right nine times of ten, and what it hears in ordinary talk is still rare. */
const HALF_SURE = 0.45;

/** Nobody is asked whether he wants what he has just refused. */
const REFUSES = /别|甭|莫|不(?:想|要|用|[看测听做连练]了?[\s\p{P}]*$)/u;

/** What the ear may have heard, but isn't sure of. */
export function findLikelyRequest(text: string): HeardRequest | null {
  const heard = REFUSES.test(plainText(text)) ? null : hearRequest(text, HALF_SURE);
  return heard && isMeant(heard, text) ? heard : null;
}
