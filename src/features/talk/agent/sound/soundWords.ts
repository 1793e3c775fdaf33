import { toSimplified } from "@/core/simplified";
import { ABOUT_SOMEBODY, whole } from "../requests/phrases";
import { explicitRequestClauses } from "../requests/requestClauses";

/** What a word that stands alone asks of the sound, said in full. */
export const SOUND_REQUESTS = {
  pause: "暂停声音",
  stop: "关掉声音",
  softer: "声音小一点",
  louder: "声音大一点",
  another: "换个声音",
  goOn: "继续播放",
} as const;
export type SoundWord = keyof typeof SOUND_REQUESTS;

const SOUND = "(?:声音|音量|音乐|雨声|白噪音|这个|它)";
/** One calls off what one hears, whatever the mix is called. */
const SCENE = "(?:雨|海浪|流水|溪流|瀑布|篝火|壁炉|虫鸣|风)声?";
const BIT = "(?:一?(?:点点?|些|丢丢)儿?)";
const TOO = "(?:太|好|真|这么|有一?点儿?)";

/** How people say it in the dark. "Too big" and "a bit small" are missing: they answer many a question. */
const WORDS: readonly [SoundWord, RegExp][] = [
  ["goOn", whole(`${SOUND}?(?:继续|接着|恢复)(?:放|播放?|听)?着?`, `${SOUND}?(?:别|不要)[停关]`, `${SOUND}[留开]着`)],
  ["pause", whole("(?:暂停|停+)(?:[下掉]|下来|一[下停])?", "stop")],
  [
    "stop",
    whole(
      `(?:把?${SOUND})?(?:关(?:[掉上闭]|一下)?|停掉)`,
      `把?${SOUND}停[掉下]?`,
      `关(?:[掉了]|一下)?${SCENE}|把${SCENE}[关停][掉了]?`,
      "静音|停止(?:播放)?|安静(?:一下|一?会儿?)?|闭嘴",
      "(?:别|不[要用])再?(?:[放播听响吵]|出声)(?:音乐|声音)?|我?不(?:想|要)?再?听",
    ),
  ],
  [
    "softer",
    whole(
      `(?:把?${SOUND})?再?[调关放收拧弄]?(?:小声?|轻声?|低|安静|柔和)${BIT}声?`,
      `(?:把?${SOUND})?[调关放][小低轻]声?`,
      `${SOUND}?${TOO}?吵(?:死人?)?|${SOUND}?${TOO}(?:响|大声)|${SOUND}${TOO}大`,
    ),
  ],
  [
    "louder",
    whole(
      `(?:把?${SOUND})?再?[调开放]?(?:大声?|响|高)${BIT}声?`,
      `(?:把?${SOUND})?[调开放][大高]声?`,
      "听不(?:见|到|清楚?)",
      `${SOUND}?${TOO}小声|${SOUND}${TOO}小`,
    ),
  ],
  [
    "another",
    whole(
      "换(?:一?[个首种段换下]|掉)?(?:别的)?(?:声音|音乐|歌)?|换[点些成]别的|来一?个别的|下一?[个首段]",
      "(?:这个)?(?:不好|难)听|不(?:喜欢|想听)这个",
    ),
  ],
];

const LEAD =
  /^(?:算了|现在|马上|今晚|(?:[太好]吵|烦死|困|我?(?:要|想|先)?睡)了(?=.)|那就?|就|还是?|都|全部?|赶紧|快点?|嗯+|[唉哎诶]+|[好行]了)+/;
const ENDING = /(?:[了啦吧啊呀哦呢嘛呗哈]|好不好|[好行]吗|可以吗|谢谢你?|晚安|velmo)+$/i;
/** Words that are said along with a request, and are none: "off with it, I'm going to sleep". */
const ASIDE = whole(
  "[好行困算累烦]|好的|可以|没事|我?(?:要|想|准备|先|去)?睡觉?",
  ABOUT_SOMEBODY,
  "我?(?:去|要|先|得)*(?:[接打]个?电话|上个?厕所)|等我?一?[下会]儿?|明[天早](?:还?要?早起|再听|继续)",
);

/** What a message of such words alone asks for, the last of them when there are several; null for all other talk. */
export function readSoundWord(message: string): SoundWord | null {
  const asked = explicitRequestClauses(
    toSimplified(message.normalize("NFKC")).replace(/\s+|(?<=.了)(?=我[要先去]*睡)/g, "，"),
  )
    // Whoever is half asleep says it twice.
    .map((clause) => clause.replace(/\p{P}/gu, "").replace(/^(.{2,6})\1+$/u, "$1"))
    .map((clause) => clause.replace(ENDING, "").replace(LEAD, ""))
    .filter((clause) => clause && !ASIDE.test(clause))
    .map((clause) => WORDS.find(([, words]) => words.test(clause))?.[0]);
  return asked.every(Boolean) ? (asked.at(-1) ?? null) : null;
}
