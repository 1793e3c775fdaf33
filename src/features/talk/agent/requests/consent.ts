import { clausesOf, plainText } from "@/core/plainText";
import { asText } from "@/core/read";

/** What a "yes" or a "no" to one of Velmo's answers asks for, in full words. */
export interface Offer {
  yes: string;
  no?: string;
}

const THANKS = "谢谢[你啦]?|麻烦[你您]?|唔该|快[点些]|赶紧|[吧了啦啊呀哦噢呢嘛呗的它嘞滴哈嘅㗎喇咯呐\\p{P}\\p{S}\\s]";
const YES =
  "是|系|嗯|对|妥|必须|[没冇](?:错|问题)|我?要得?|我想|好|行|可以|成|中|得|确定|ok|yes|当然|那?你(?=[就开来])|那(?=[就好行要来可开放听])|就(?=[放听讲做])|就这样?|来(?:一?[个下点])?";
const REFUSES = "不(?:是|需要|[要用必想好行对])?|唔[好使要系]?|[勿弗]要?|覅|莫[要得]?|别|甭|没有?|留着|算了|免了|no";
/** Stands before a "no", and is none itself. */
const BEFORE_NO = "先|暂时|还是|那就?|我|再|嗯|好的?[\\p{P}\\s]+";
/** "Mm?", "shall I?" */
const ASKS_BACK = /[?吗]\s*$|^(\p{L})不\1/u;

/** Whether the words are all there is. Taken out one by one: a pattern for the whole would try "啊啊啊啊啊啊" in every way. */
const isOnly = (text: string, ...words: string[]): boolean =>
  text.replace(new RegExp(words.filter(Boolean).join("|"), "giu"), "") === "";

/** "Oh, come on", "enough, enough", "coming!", and a "mm" that trails off: made of words that agree, they agree to nothing. */
const NO_YES = /^(?:得了吧|(?:[好行来得]了[\s，,]*){2,}|嗯+\s*(?:…|\.{2,}|。{2,})+)$/u;

/**
 * Whether a message does nothing but agree or refuse; null for all others, and for mere thanks. `verbs`: what else agrees to
 * this question, since people repeat its verb: "delete it?" "删掉", "不删".
 */
export function readConsent(message: string, verbs = ""): "yes" | "no" | null {
  const text = plainText(message).trim();
  if (ASKS_BACK.test(text) || NO_YES.test(text) || isOnly(text, THANKS)) return null;
  if (isOnly(text, verbs, YES, THANKS)) return "yes";
  const refuses = new RegExp(REFUSES, "iu").test(text);
  return refuses && isOnly(text, REFUSES, BEFORE_NO, verbs, THANKS) ? "no" : null;
}

/** Verbs with which one takes what was offered: "想接着听" is answered by "想", "听" or "接着听". */
const TAKEN_BY = /想|听|看|放|讲|做|一起|呼吸|测|记下来|记|打开|翻|找|连|换|关|停|调|接着|继续|开始/g;
const PLAYS = /放/;
const verbsIn = (question: string): string =>
  [...question.matchAll(TAKEN_BY), ...(PLAYS.test(question) ? ["播", "开", "听"] : [])].join("|");

const QUOTED = /「[^」]*」/g;
/**
 * "Want to hear it again, say 「接着放」". What one might say to somebody else is no offer, nor is an example of what she could
 * keep; of two such words it isn't known which, and a question in the same breath is what a yes answers.
 */
const OFFERS = /(?<!自己|[对跟和给][他她它人家们]{1,2})说\s*「(?!记住)([^」…]{2,16})」/g;

function offerIn(answer: string): { offer: Offer; asks: string } | null {
  const [only, another] = [...answer.matchAll(OFFERS)];
  const yes = only?.[1];
  if (!yes || another || /[?？]/.test(answer.replace(QUOTED, ""))) return null;
  const hasOthers = /「[^」]*」\s*(?:或|、)?\s*「/.test(answer.slice(only.index));
  const sentence =
    answer
      .slice(0, only.index)
      .split(/[。！!\n]/)
      .at(-1) ?? "";
  return hasOthers ? null : { offer: { yes }, asks: sentence + yes };
}

const WANTS = new RegExp(`[要来]|${TAKEN_BY.source}`);

interface Taken {
  /** What was offered, in full words. */
  words: string;
  /** Only "all right" was said, and to no question: it may as well agree with how things are. */
  isVague: boolean;
}

const onlyYes = (consent: "yes" | "no" | null) => (consent === "yes" ? consent : null);

/** What a mere yes or no stands for, said to one of Velmo's answers; null when it is neither, or nothing was offered. */
export function takenOffer(said: string, { text, offer }: { text: string; offer?: Offer }): Taken | null {
  const found = offer ? { offer, asks: text } : offerIn(text);
  const verbs = found ? verbsIn(found.asks.replace(QUOTED, "")) : "";
  // "想啊，刚不是说了嘛" agrees, too, and "係呀，落雨嗰個", where "嗯，我今天…" may go on with something else.
  const [first = "", ...others] = clausesOf(said);
  const namesIt = [...(offer?.yes.replace(TAKEN_BY, "") ?? "")].some((sign) => others.join().includes(sign));
  const consent =
    found &&
    (readConsent(said, verbs) ?? (offer && (namesIt || WANTS.test(first)) ? onlyYes(readConsent(first, verbs)) : null));
  const words = consent && asText(found.offer[consent]);
  return words ? { words, isVague: !offer && !WANTS.test(said) } : null;
}
