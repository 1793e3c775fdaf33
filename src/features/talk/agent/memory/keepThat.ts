import { plainText } from "@/core/plainText";

const AROUND = "也|都|快|请|麻烦|你|您|帮[我忙]|[给替]我|先|赶紧|就|那就|velmo|[\\s，,、]";
const THAT = "(?:把|将)?(?:(?:刚才?|刚刚|昨[晚夜])?(?:我?[说讲做]的)?(?:[这那](?:[个些条]|一条|件事|句话?)?|它)?";
/** "Wrote" and "remembered" tell of it: nobody asks so. */
const KEEP = "(?:[记存](?:录(?:一?下)?|下来?|上|住|一下|一哈|起来|到起|低|牢|着(?!呢))|写(?:下来|上|进去))(?:点儿?)?";
const WHERE = "(?:[到进在](?:日记|梦)(?:本|里头?)*)?";
const SOFT = "[吧啊呀哦喔噢呗嘛哈\\s，,。！!~～]*";
/** Why it is to be kept, or from whom: "or I'll have forgotten it by tomorrow", "and don't tell". */
const REASON =
  "(?:(?:别|不要|谁也别|可别)(?:跟|和|对|同|给)?(?:别人|人家|谁|人)?(?:说|讲|告诉|外传)(?:出去|别人|人)?|(?:别|省得|免得|不然|要不|我?怕)[^，,。\\s]{0,8}忘[^，,。\\s]{0,3}|我这?个?(?:脑子|记性)[^，,。]{0,8}|谢谢你?)?";

const ONLY_KEEPS = new RegExp(
  `^(?:${AROUND})*${THAT}(梦)?(?:事儿?|情)?)?(?:${AROUND})*(?:${KEEP}|[记存](?=[到进在](?:日记|梦)))${WHERE}(?:刚才?)?(?:[这那]个?(梦))?${SOFT}(?:${KEEP})?${SOFT}${REASON}${SOFT}$`,
  "iu",
);

/** "Do me a favour and note something": the matter is yet to come. */
const ANNOUNCES = new RegExp(
  `^(?:${AROUND}|有|我|想|要|让|得|能不能|可以)*(?:记(?:住|一?下)?(?:一?[个件点])?(?:事|东西)(?:儿|情)?|(?:一?[个件])?事(?:儿|情)?(?:${AROUND}|要|想|让|得)*记(?:一下|住|着|下来)?)(?:行吗|可以吗|好吗|行不|好不好|[吗么不]|${SOFT})*$`,
  "iu",
);
export const announcesMatter = (message: string): boolean => ANNOUNCES.test(plainText(message.trim()));

const LONGEST = 40;

/** What a message asks to keep that holds nothing itself: a dream, or whatever was told just before; null for all others. */
export function asksToKeepThat(message: string): "dream" | "that" | null {
  const text = message.length > LONGEST ? "" : plainText(message.trim());
  const found = ONLY_KEEPS.exec(text);
  return found && (found[1] || found[2] || /[到进在](?:日记|梦)/.test(text) ? "dream" : "that");
}
