import { clausesOf } from "@/core/plainText";
import { toSimplified } from "@/core/simplified";
import { isMixOn } from "@/features/sound/sound";
import { bare, goesOnWith, whole, withoutReason } from "@/features/talk/agent/requests/phrases";
import { isPageOpen } from "@/ui/pages";

const MEANS = "(?:我(?:是|的是|是在)?说的?是?)?";
const BEFORE = "(?:刚才|刚刚|上次|上回|昨[天晚儿])(?:晚上)?(?:的|那个|讲的)*";

/** Stories that others have made; people name them as they ask. */
const FAMOUS =
  "牛郎织女|孟姜女|白蛇传?|嫦娥奔?月?|三国|水浒传?|西游记?|红楼梦?|聊斋|杨家将|童话|神话|相声|评书|鬼故事|老故事";

/** The plain ways to ask for a story. */
export const ASKS_FOR_STORY = whole(
  "(?:[讲听](?:一?[个段])?)?(?:睡前|助眠)故事|(?:讲(?:一?[个段]|点)?|听(?:一?[个段]|点)?)故事(?:(?:哄|陪)我睡觉?)?",
  `${MEANS}(?:故事换一?个|(?:换|再讲|再来)一?个(?:别的|新的|短一?点?儿?的)?故事)`,
  `(?:接着|继续)(?:讲|说|听)?(?:${BEFORE})?故事`,
  `(?:讲|说)(?:一?[个段回]|点儿?)?(?:${FAMOUS})(?:的?故事)?`,
  "我(?:要|说)的是(?:讲|听)?故事|昨[天晚儿](?:晚上)?你?给我讲的(?:那个故事|那个|故事)呢?",
);

const GOES_ON =
  /^(?!.*(?:换|再讲一?个)).*(?:(?:接着|继续).{0,6}(?:[讲说听]|故事)|再讲一遍|(?:刚才|上[次回]|昨[天晚儿])[^，,。\s]{0,6}(?:讲[的到]|故事|那个))/;
/** Whether somebody wants to hear a story that he knows. */
export const wantsSameStory = (message: string): boolean => GOES_ON.test(toSimplified(message));

const WAKES = /提神|清醒|别睡着|不犯困/;
const SHORT = /短/;
const KNOWN = new RegExp(
  `${FAMOUS}|武侠|格林|安徒生|传说|历史|皇帝|科幻|侦探|爱情|小[兔猫狗狐熊猪]|狐狸|公主|王子|奥特曼|(?<!游)戏`,
);

const OF_TELLING = /[讲说念]|故事|[想要]听/;
/** What a message says of the story, without the opera and the fox of his day: "早上听听戏，挺好。你给我讲个故事吧". */
function readWish(message: string): string {
  const clauses = clausesOf(message).filter((clause) => OF_TELLING.test(clause));
  return clauses.length ? clauses.join("，") : toSimplified(message);
}

/**
 * What to say when her own stories aren't quite what was asked for. `last` is the title of the one told before, `told` what
 * the user has said this evening.
 */
export function tellStoryWish(message: string, last: string | undefined, told: readonly string[] = []): string | null {
  const words = readWish(message);
  if (WAKES.test(words)) return "提神的我不会讲，只会讲自己怎么都睡不着。想醒着，就坐起来听。";
  if (wantsSameStory(words)) {
    if (last) return `上回的「${last}」还在。停在哪儿，就从哪儿接着听。`;
    const wasOffered = told.some((said) => !wantsSameStory(said) && ASKS_FOR_STORY.test(bare(said)));
    return wasOffered ? "刚才那个还没开讲呢。点一下，从头听。" : "还没给你讲过故事。从头来一个吧。";
  }
  if (SHORT.test(words)) return "我的故事都差不多长。听到哪儿算哪儿，想停就停。";
  if (KNOWN.test(words)) return "这个我不会讲，只会讲自己睡不着的那些事。你躺好听就是了。";
  return null;
}

const STOPS = /^(?:停|停下来?|停一下|暂停一?下?|结束|关了|关掉|(?:算了)?不听了|不想听了|不听了关了|.{0,12}先停一?下?)$/;
const ENOUGH =
  /^(?:停|算了|行了|好了)?(?:别|甭|不要|不用|不想听你)(?:再)?[讲说念]了$|^(?:(?:故事|今[天晚]|就|先)+[讲听说]?|[讲听说])到(?:这[里儿]?|此)(?:为止|就[好行]|了)*$/;
/** "No more of that, put some rain on": the rest is a request of its own. */
const GOES_OVER = /^(?:停|算了)?[，,。\s]*(?:别|不)(?:再)?[讲听说]了[，,。\s]+(?=\S{3})/;
const OTHER =
  /^(?:不要这个|不是这个|这个(?:我)?听过了?|听过了)?(?:换一?[个篇]|(?:再|另)[讲来说]一?[个篇]|[讲来]个(?:别的|好笑的|新的|有意思的)|换个别的|(?:行|好|吧|那|你)*讲你自己的(?:故事)?)(?:这个(?:我)?听过了?)?$/;
const SHORTER = /^(?:(?:这个)?(?:太|有点)长了?)?(?:(?:换|来|讲|要)(?:一?个)?)?短一?点?儿?的$/;
const AGAIN = new RegExp(
  [
    "^(?:(?:我)?回来了)?(?:那就?|你)?(?:接着|继续)(?:讲|说|听)?(?:下去)?$",
    "^(?:(?:我)?回来了)?(?:第一个|刚才|上回|那个|故事|你|给我)*讲到哪[儿里]?了(?:(?:接着|继续)[讲说听]?)?$",
    "^(?:上一?个|上一篇|刚才(?:的|那个)?|那个|这个)?(?:故事)?再(?:讲|来|说|听|放)一?[遍次]$",
    "^(?:不是这一?[个篇])?上一?[个篇]$",
  ].join("|"),
);

/** What is said to a story that was just offered or told. */
export const goesOnFromStory = goesOnWith(/故事|听过|讲到哪/, (message, { asked, isLatest }) => {
  const words = bare(withoutReason(message));
  if (ENOUGH.test(words)) return "不听故事了";
  if (GOES_OVER.test(message)) return message.replace(GOES_OVER, "");
  // With rain in the room, a bare "stop" is said to the rain, unless the story came last.
  const isLast = isPageOpen("bedtimeStory") || (isLatest && !asked.startsWith("不"));
  if (STOPS.test(words)) return isMixOn() && !isLast ? null : "不听故事了";
  if (SHORTER.test(words)) return "换个短点的故事";
  if (OTHER.test(words)) return "换一个故事";
  return AGAIN.test(words) ? "接着讲刚才的故事" : null;
});
