import { plainText } from "@/core/plainText";

/** What a "yes" or a "no" to one of Velmo's answers asks for, in full words. */
export interface Offer {
  yes: string;
  no?: string;
}

const SOFT = "[吧了啦啊呀哦呢嘛呗的它\\p{P}\\s]*";
const agreeing = (verbs = "") =>
  new RegExp(
    `^(?:是|嗯+|对|要|好+|行|可以|成|中|没错|确定|ok|yes|当然|麻烦你?|那就|就这样|来吧|谢谢你?${verbs && `|${verbs}`}|${SOFT})+$`,
    "iu",
  );
const YES = agreeing();
const NO = new RegExp(`^(?:那就?|不是?|不[要用必想]|别|甭|没有?|留着|算了|先不|不了|免了|no|谢谢你?|${SOFT})+$`, "iu");
const SAYS_SOMETHING = /[\p{L}\p{N}]/u;
/** "Thanks" alone agrees to nothing. */
const ONLY_THANKS = new RegExp(`^(?:谢谢你?|麻烦你?|${SOFT})+$`, "u");

/** Whether a message does nothing but agree or refuse; null for all others. `verbs` are what else agrees to this question: "删掉". */
export function readConsent(message: string, verbs?: string): "yes" | "no" | null {
  const text = plainText(message).trim();
  if (!SAYS_SOMETHING.test(text) || ONLY_THANKS.test(text)) return null;
  if ((verbs ? agreeing(verbs) : YES).test(text)) return "yes";
  return NO.test(text) ? "no" : null;
}

/** "Want to hear it again, say 「接着放」": whoever just says yes means the same. Of two such words it isn't known which. */
export function offerIn(answer: string): Offer | null {
  const offered = [...answer.matchAll(/说\s*「([^」…]{2,16})」/g)];
  const [only] = offered;
  return only?.[1] && offered.length === 1 && !/「[^」]*」\s*(?:或|、)?\s*「/.test(answer.slice(only.index))
    ? { yes: only[1] }
    : null;
}
