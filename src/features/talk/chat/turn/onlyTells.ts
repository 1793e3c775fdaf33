import { plainText } from "@/core/plainText";
import type { RequestLabel } from "@/features/talk/agent/requests/learnt/requestLabels";
import { OTHER } from "@/features/talk/safety/words/vocabulary";

/** "刚把小的哄睡", "终于睡着了，哄了快一个小时". */
const PUT_TO_BED = "(?:终于|总算|可算|刚刚?)睡(?:着|下|熟)?了|把(?!我)[^，,。]{1,4}[哄弄]睡";

/** What people tell in the words of each wish, read in simplified characters: of others, or of what they do themselves. */
export const ONLY_TELLS: Readonly<Partial<Record<RequestLabel, RegExp>>> = {
  // "看他睡着的样子好后悔", "怎么叫他他才肯起来" want no help to fall asleep.
  sleep_help: new RegExp(
    `${PUT_TO_BED}|[叫喊][他她娃孩儿女][^，,。]{0,8}[起醒]|^(?!.*(?:我[^，,。\\s他她它]*睡|[帮让招法怎咋]))(?=.*[他她它娃][^，,。我]{0,3}睡[着得了])`,
  ),
  // "随便挑一个，我听你的" follows her, and "外婆给我讲熊家婆的故事" was told one.
  story: new RegExp(`${PUT_TO_BED}|^(?!.*(?:[讲说念唱哄]|故事)).*听[你妳您]的|(?:${OTHER})给[^，,。]{1,4}讲`),
  // A nap is noted for who asks for it.
  enter_sleep: /^(?!.*[算记加添录登写补填]).*(?:[午晏晌]觉|午睡|眯了)/,
  // "翻出来我初中的日记": one on paper.
  dream_diary: /^(?!.*(?:梦|dream|[帮给替]我)).*(?:[翻找][出到]|小学|[初高]中|中学|小时候).*日记/,
  // Most reports are written at work, or fetched from a hospital.
  report: /^(?!.*[睡昨]).*(?:[写交取]|打了|体检|化验|出来了(?!没|吗))/,
  // "我定七点的闹钟，你别叫我".
  wake: /^(?!.*[帮给替想请]).*(?:(?:我|自己)定|[你您]别[叫吵喊])/,
};

/** "老师说", and then "放松": what follows is another's words. */
const QUOTES = new RegExp(`(?:${OTHER}|老师|护士|医生|老板|领导)[^我，,。]{0,3}(?:说|问|喊|[让叫]我)\\P{L}*$`, "u");
export const beginsQuote = (told = ""): boolean => QUOTES.test(told);

const WEATHER = /^(?:外面|又|还|在|正)*(?:下[大小]?雨|打雷|刮大?风)[嘛呢呗啊了]*$/;
/** "下雨嘛": the name of a sound as well. */
export const tellsWeather = (words: string): boolean => WEATHER.test(plainText(words));
