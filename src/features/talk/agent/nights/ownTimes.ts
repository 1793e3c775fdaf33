import type { AgentToolArgs } from "../agentTypes";
import type { NightFigure } from "./learnt/labels";
import type { NightQuestion } from "./nightQuestion";

/**
 * One that is over: "the night of the storm", "the last time I drank", but not "when did I last sleep well?". "Since that day"
 * reaches until now.
 */
const NIGHT =
  /(?:那一?[天晚夜宿周]|当[天晚夜])(?!(?:以后|之后|往后|起(?![来床身夜])))|前一[天晚夜]|头一?天|(?<!你)上[次回趟](?!.*(?:哪|边[晚日]|几时|什么时候))/;
/** Several that are over: "while I was away". */
const NIGHTS =
  /那(?:[几两俩仨]个?(?![次趟回下])|些|年|个?(?:月|星期|礼拜)|段(?:时间|日子)|阵子)|的前几[天晚夜]|前头|期间/;
/** Looking for a night, he may say which one he thinks of: "the worst night, was that when I had drunk?" */
const LOOKED_FOR = /那(?:几|些|段|阵)/;
/** "Since the new pillow", "before and after it". "At about six" is neither. */
const SINCE =
  /(?<![点半钟分\d一二三四五六七八九十])(?:[以之][后来]|之前|前后)|[^\s，,。点半睡醒饭午以之前]后(?![半面来天台悔背脑])|自从|自打|打从|到(?:现在|今|这会)|至今|[从打].{1,12}起|那天(?:往后|起)/;
const COMPARES = /(?:[多少早快慢长短高低]|(?<![每一整当])晚)[了些点吧]|比|变|[涨降掉减升]|恢复|提前|前后/;
const PAST = /以前/;
/** "When the phone rang" was last night for who asks whether that woke him; who asks how long he slept then means days. */
const MOMENT = /那[几两俩]?[次趟回场阵段]|的时候|当时/;
const WITHIN_NIGHT: readonly NightFigure[] = ["asleep", "woke", "times", "awake", "latency", "moments"];

/**
 * Whether a question is about a time that only the user knows, so that he must be asked when that was, or since when it is so. What
 * goes on until now is told by the latest nights, and what happened within a night by the last one.
 */
export function readOwnTime(text: string, { kind, figures }: NightQuestion): AgentToolArgs["unclear"] {
  if (kind === "most" || kind === "least") return LOOKED_FOR.test(text) ? "time" : undefined;
  if (NIGHT.test(text) || NIGHTS.test(text)) return "time";
  if (SINCE.test(text)) return kind === "two" || kind === "change" || COMPARES.test(text) ? "since" : undefined;
  if (PAST.test(text)) return "time";
  const isWithinNight = kind === "plain" && figures.some((figure) => WITHIN_NIGHT.includes(figure));
  return MOMENT.test(text) && !isWithinNight ? "time" : undefined;
}
