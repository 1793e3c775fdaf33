import { OTHER_TIPS } from "./knowledgeReplies";
import { asksAny } from "./whatIsMeant";

// All of this reads simplified characters.

interface Trifle {
  names: RegExp;
  /** Whoever asks again gets the next one. */
  says: readonly string[];
  /** What she has said before it, where he names only half of it: "那到底能喷不能喷呀". */
  after?: readonly string[];
}

const SPRAY = [
  "先看说明书，或者问问药师：通鼻子的药只能喷几天，喷久了更堵。盐水的，什么时候喷都行。",
  "瓶上写着盐水的，随时能喷。别的照说明书来，拿不准问药师，就喷几天。",
];

const TRIFLES: readonly Trifle[] = [
  {
    names: /鱼(?:刺|骨头?)[^，,。]{0,6}(?:卡|扎|刺|在)|(?:卡|扎)[^，,。]{0,6}鱼(?:刺|骨)/,
    // Vinegar and rice are what everybody advises, and both push it deeper.
    says: ["别喝醋，别咽饭团，也别伸手抠，越弄越深。去医院让医生夹出来；喘不上气，马上打急救电话。"],
  },
  { names: /崴|扭(?:了|伤|到)/, says: [OTHER_TIPS.bruise ?? ""] },
  {
    names: /(?:起来|下床|坐起).*躺|躺.*(?:起来|下床|坐起)/,
    says: ["躺着干着急，就起来坐会儿，灯暗一点，困了再回床。", "起来坐会儿。找点没意思的事做，困了再躺。"],
  },
  { names: /鼻.*喷(?![嚏血出])|喷(?![嚏血出]).*鼻|滴鼻(?!血)/, says: SPRAY },
  { names: /喷(?![嚏血出])/, says: SPRAY, after: [...SPRAY, OTHER_TIPS.nose ?? ""] },
  {
    names: /^(?=.*(?:宝宝|婴儿|小床|摇篮))(?=.*(?:放(?!屁)|播|开着|哄)).*(?:声|噪|音乐|儿歌)/,
    says: [
      "别放小床边上。手机搁远些，声音调小，宝宝睡着就关。想放，说「放棕噪」。",
      "小床边上太近了。隔开两三米，小小声，睡着就关。",
    ],
  },
];

/** "哄宝宝的声音" asks, too. */
const MERE_NAME = /^哄.{1,6}的?(?:声音?|白噪音?|音乐)$/;

/** "我问的是起来还是躺着" */
const EITHER = /\S还是\S/;

/** What is true of a trifle that he asks about by its name; null for all else. */
export function answerNamedTrifle(words: string, last = ""): string | null {
  if (!asksAny(words) && !MERE_NAME.test(words) && !EITHER.test(words)) return null;
  const isMeant = ({ names, after }: Trifle) =>
    names.test(words) && (!after || after.some((text) => last.includes(text)));
  const trifle = TRIFLES.find(isMeant);
  return trifle?.says.find((text) => !last.includes(text)) ?? null;
}
