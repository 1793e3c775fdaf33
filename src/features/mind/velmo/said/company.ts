import { clausesOf, plainText } from "@/core/plainText";
import { isCareful } from "@/core/quiet";
import { ASKS_IF_ILL, asksSomething, wantsYes } from "../content/whatIsMeant";
import { answerOf } from "./answers/menu";
import { AWAKE, NO_GOOD_NIGHT, TO_JOY } from "./answers/sounds";
import { hearMatters } from "./hearTalk";
import { listen } from "./listen";
import { shareOf } from "./moment";
import { pickAnswer, pickFresh } from "./pickAnswer";
import { A_SOUND } from "./worth";

/** So many words of hers back she repeats none. */
const AN_EVENING = 60;
/** From so likely on he says good night. */
const MAY_LEAVE = 0.1;
/** From so likely on he tells something droll, glad or dear. */
const SURELY_JOY = 0.75;

const OF_HEALTH = 0.2;
const mayBeOfHealth = (words: string): boolean => hearMatters(words).reduce((sum, share) => sum + share, 0) > OF_HEALTH;

/** "会不会一直录音", "我的聊天记录会传给别人吗": what becomes of all that he tells and has. "我妈会不会偷看我日记" is another matter. */
const OF_HIS_DATA = new RegExp(
  [
    "(?:你们?|^)(?:会|在|是不是)[^，,。]{0,6}(?:录音|偷听|监听|一直在听|偷看我|泄露)|录音[^，,。]{0,4}[传存]|麦克风.*开|隐私",
    "你们?会[^，,。]{0,9}(?:告诉(?:别人|人家|我[爸妈])|发出去|卖我)",
    "我(?:们|跟你)?的?(?:数据|聊天|对话|信息|说的)[^，,。]{0,9}[传看存卖安]|看[^，,。]{0,2}我们?[^，,。]{0,4}(?:照片|相册|微信|位置|聊天)",
  ].join("|"),
);
const NEVER_GUESSES = "这个我不敢瞎说。设置里的「隐私与安全」写得清楚。";

/** "再讲一个", "那你倒是讲啊": "下个月发工资" asks for nothing. */
const ANOTHER =
  /^(?:哈+|好|行|那|你|就|倒是|再|接着|继续|给我)*(?:(?:讲|来|说|整)[一两]?[个条点段]|讲[啊呀呗嘛])(?:别的|新的|[吧呗嘛啊呀])*$|^还有(?:别的|没有?|[吗么])+$|^[换下]一?个[吧呗]?$/;
const COME_IN_ROWS = ["smallFact", "aJoke"] as const;
const LAST_WORDS = 3;
const HAS_NO_MORE = "就会这几个，今天讲完了。换你讲？";

/** After a joke or a curious fact of hers: the next one. */
function tellAnother(words: string, lately: readonly string[]): string | null {
  const isOfLate = (text: string) => lately.slice(-LAST_WORDS).some((said) => said.includes(text));
  const name =
    clausesOf(words).some((clause) => ANOTHER.test(clause)) &&
    COME_IN_ROWS.find((row) => answerOf(row).says.some(isOfLate));
  if (!name || isCareful()) return null;
  const others = answerOf(name).says.filter((text) => !lately.some((said) => said.includes(text)));
  return others.length ? pickFresh(others, lately) : HAS_NO_MORE;
}

/**
 * What she answers by herself to somebody who wants nothing but company, clear or not. `told` is what he has said this evening, the
 * newest last, `said` all her own words of late.
 */
export function keepCompany(told: readonly string[], said: readonly string[]): string {
  const words = plainText(told.at(-1) ?? "");
  const lately = said.slice(-AN_EVENING);
  // No "you're fine" and no "not at all" to "am I depressed?".
  if (ASKS_IF_ILL.test(words)) return pickFresh(answerOf("askDoctor").says, lately);
  if (OF_HIS_DATA.test(words) && asksSomething(words)) return NEVER_GUESSES;
  const another = tellAnother(words, lately);
  if (another) return another;
  const heard = listen(told, lately.at(-1));
  if (heard && isCareful() && shareOf(heard.moment.heard, ["bye"]) >= MAY_LEAVE)
    return pickFresh(NO_GOOD_NIGHT, lately);
  // "I'll have a drink and go to bed" asks for no leave, and a nod would give it.
  const isAsked = asksSomething(words) || wantsYes(words) || mayBeOfHealth(words);
  const answer = heard && pickAnswer(heard, isAsked, lately);
  const isJoy = heard && shareOf(heard.moment.heard, ["glad", "funny", "tender"]) >= SURELY_JOY;
  if (answer && isJoy && answerOf("oh").says.includes(answer)) return pickFresh(TO_JOY, lately);
  return answer ?? pickFresh(isCareful() || isAsked ? AWAKE : answerOf(A_SOUND).says, lately);
}
