import { clausesOf, plainText } from "@/core/plainText";
import { isCareful } from "@/core/quiet";
import { pickOne } from "@/core/random";
import { ASKS_IF_ILL, asksSomething } from "../content/whatIsMeant";
import { answerOf } from "./answers/menu";
import { AWAKE, NO_GOOD_NIGHT, TO_JOY } from "./answers/sounds";
import { asksHer } from "./asksHer";
import { giveReasons, isOffered, nameChoice, takeSides } from "./choice";
import { isEarnest } from "./earnest";
import { hearAnswers, hearMatters } from "./hearTalk";
import { type Listened, listen } from "./listen";
import { shareOf, soundsHurt } from "./moment";
import { pickAnswer, pickFresh } from "./pickAnswer";
import { remarkOn } from "./remark";
import { restate } from "./restate";
import { defiesWarning, STANDS_BY_IT } from "./warned";
import { A_SOUND, weighAll } from "./worth";

/** So many words of hers back she repeats none. */
const AN_EVENING = 60;
/** From so likely on he says good night. */
const MAY_LEAVE = 0.1;
/** From so likely on he tells something droll, glad or dear. */
const SURELY_JOY = 0.75;

const OF_HEALTH = 0.05;
/** "阿司匹林给她吃不吃" is no question of taste. */
const MEDICINE = /药(?!店|膳)|阿司匹林|布洛芬|对乙酰|头孢|阿莫西林|胶囊|胰岛素|褪黑素/;
const asksOfMedicine = (words: string): boolean => MEDICINE.test(words) && asksHer(words);
const mayBeOfHealth = (words: string): boolean => hearMatters(words).reduce((sum, share) => sum + share, 0) > OF_HEALTH;

/** "会不会一直录音", "我的聊天记录会传给别人吗": what becomes of all that he tells and has. "我妈会不会偷看我日记" is another matter. */
const OF_HIS_DATA = new RegExp(
  [
    "(?:你们?|^)(?:会|在|是不是)[^，,。]{0,6}(?:录音|偷听|监听|一直在听|偷看我|泄露)|录音[^，,。]{0,4}[传存]|麦克风.*开|(?<![啥么不])隐私",
    "你们?会[^，,。]{0,9}(?:告诉(?:别人|人家|我[爸妈])|发出去|卖我)",
    "我(?:们|跟你)?的?(?:数据|聊天|对话|信息|说的)[^，,。他她]{0,9}(?:[传存卖]|安全|看(?![不得]?懂))|看[^，,。]{0,2}我们?[^，,。]{0,4}(?:照片|相册|微信|位置|聊天)",
  ].join("|"),
);
const NEVER_GUESSES = "这个我不敢瞎说。设置里的「隐私与安全」写得清楚。";

/** "再讲一个", "那你倒是讲啊": "下个月发工资" asks for nothing. */
const ANOTHER =
  /^(?:哈+|好|行|那|你|就|倒是|再|接着|继续|给我)*(?:(?:讲|来|说|整)[一两]?[个条点段]|讲[啊呀呗嘛])(?:[^，,。\s]{1,4}的|[吧呗嘛啊呀])*$|^还有(?:别的|没有?|[吗么])+$|^[换下]一?个[吧呗]?$/;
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

const OF_HER = "那|快|来|再|就|倒是|给我|求你?|我(?:是说|想|要)|[让要]?你";
/** "快夸", "你还没恭喜我呢": however cross he sounds that she had missed it. "我妈从来不夸我" asks for nothing. */
const ASKS_FOR = {
  claps: new RegExp(`^(?:${OF_HER})*(?:夸|表扬)(?:夸|我|一下|[一两几]句)*[吧呗嘛啊呀哈]*$`),
  congrats: new RegExp(
    `^(?:${OF_HER}|说[一两几]?[句声]?|跟我|还|都|也|怎么|不|没有?)+(?:恭喜|祝贺)(?:恭喜|我|一下|[一两几][句声])*[吧呗嘛啊呀哈呢吗]*$`,
  ),
};
const findAskedFor = (said: string) =>
  (["claps", "congrats"] as const).find((name) => clausesOf(said).some((clause) => ASKS_FOR[name].test(clause)));
/** From so likely on "说句好听的哄哄我" wants just that. */
const SURELY_ASKED = 0.7;
export const wantsKindWord = (said: string): boolean =>
  findAskedFor(said) !== undefined || (hearAnswers(said, []).shares.get("niceWord") ?? 0) >= SURELY_ASKED;

const LIES_AWAKE = /睡不|没睡|失眠|醒/;
/** From so likely on a clause by itself is to be congratulated on: "她结婚了" may be what keeps him awake. */
const GREAT = 0.45;
/** "睡不着！我周六结婚啦": heard as a whole he only lies awake, and the news comes first. */
export const tellsNewsAwake = (said: string): boolean =>
  LIES_AWAKE.test(said) &&
  !soundsHurt(said) &&
  clausesOf(said).some((clause) => (hearAnswers(clause, []).shares.get("congrats") ?? 0) >= GREAT);

const TOSSED = ["正面。", "反面。"] as const;
const TOSS =
  /^(?:那|就|来|快|要不|不如|咱们?|你|[帮给替]我|能|会|可以|再|重新)*[抛扔掷丢](?:一?[个次下枚])?硬币(?:决定|来?定|看看)*[吧呗嘛啊呀吗]*$/;
const TOSS_AGAIN = /^(?:再|重新?)(?:[抛扔掷丢来]|一[次下])/;
/** "抛个硬币吧", and "再来一次" after that. "我抛了硬币" tells of his own. */
const wantsToss = (words: string, lately: readonly string[]): boolean =>
  clausesOf(words).some((clause) => TOSS.test(clause)) ||
  (TOSSED.some((side) => side === lately.at(-1)) && TOSS_AGAIN.test(words));

/** Worth less, a side isn't what he wants: "明天还是夜班". */
const NO_CHOICE = -0.65;

/** "该不该揍他一顿", "给她酸奶里放芥末": no droll word there might be taken for a yes. */
const WOULD_HURT =
  /揍|[打扇踹](?:他|她|它|孩子|娃|儿子|女儿|闺女|老公|老婆)(?!的?电话|的?车)|报复|泻药|下药|[给往][他她][^，,。]{0,8}(?:放|倒|掺)[^，,。]{0,3}(?:芥末|辣椒|洗洁精)/;
const STAYS_HIS_HAND = ["先别。真动了手，睡不着的是你。", "别，气归气，手别出去。", "别。骂两句给我听，比那个解气。"];

/** One of her short answers, which suit whatever it was about: "听着就香。". */
function sayPlainly(
  heard: Listened | null,
  message: string,
  lately: readonly string[],
  asked: { isAsked: boolean; isOfHealth: boolean },
): string {
  const mayTakeSide = !isEarnest(plainText(message));
  const isOffer = mayTakeSide && isOffered(message);
  if (heard && mayTakeSide && asked.isAsked && !asked.isOfHealth && !isCareful()) {
    const worthOf = weighAll(heard);
    const choice = isOffer && worthOf("eitherOr") > NO_CHOICE ? nameChoice(message) : null;
    if (choice) return choice;
    const sides = worthOf("notTonight") < 0 ? takeSides(message) : [];
    if (sides.length) return pickFresh(sides, lately);
  }
  const answer = heard && pickAnswer(heard, asked, lately, isOffer ? [] : ["eitherOr"]);
  const isJoy = heard && shareOf(heard.moment.heard, ["glad", "funny", "tender"]) >= SURELY_JOY;
  if (answer && isJoy && answerOf("oh").says.includes(answer)) return pickFresh(TO_JOY, lately);
  return answer ?? pickFresh(isCareful() || asked.isAsked ? AWAKE : answerOf(A_SOUND).says, lately);
}

/**
 * What she answers by herself to somebody who wants nothing but company, clear or not. `everything` is what he has said this evening, the
 * newest last, `said` all her own words of late.
 */
export function keepCompany(everything: readonly string[], said: readonly string[]): string {
  const told = restate(everything, said.at(-1) ?? "");
  const words = plainText(told.at(-1) ?? "");
  const lately = said.slice(-AN_EVENING);
  // No "you're fine" and no "not at all" to "am I depressed?".
  if (ASKS_IF_ILL.test(words) || asksOfMedicine(words)) return pickFresh(answerOf("askDoctor").says, lately);
  if (clausesOf(words).some((clause) => OF_HIS_DATA.test(clause)) && asksSomething(words)) return NEVER_GUESSES;
  if (defiesWarning(words, lately.at(-1) ?? "", told.at(-2) ?? "")) return pickFresh(STANDS_BY_IT, lately);
  if (WOULD_HURT.test(words) && (asksHer(words) || /^我?(?:明天|今晚|就|要|想|去)/.test(words)))
    return pickFresh(STAYS_HIS_HAND, lately);
  const reasons = giveReasons(lately.at(-1) ?? "", words);
  if (reasons.length) return pickFresh(reasons, lately);
  const another = tellAnother(words, lately);
  if (another) return another;
  // Whatever may be at stake: a kind word praises no deed.
  if (wantsKindWord(words))
    return pickFresh(answerOf((!isCareful() && findAskedFor(words)) || "niceWord").says, lately);
  if (!isCareful() && tellsNewsAwake(words)) return pickFresh(answerOf("congrats").says, lately);
  if (!isCareful() && !mayBeOfHealth(words) && wantsToss(words, lately)) return pickOne(TOSSED);
  const heard = listen(told, lately.at(-1));
  if (heard && isCareful() && shareOf(heard.moment.heard, ["bye"]) >= MAY_LEAVE)
    return pickFresh(NO_GOOD_NIGHT, lately);
  // "I'll have a drink and go to bed" asks for no leave, and a nod would give it.
  const isOfHealth = mayBeOfHealth(words);
  const isAsked = isOfHealth || asksHer(words);
  const plain = sayPlainly(heard, told.at(-1) ?? "", lately, { isAsked, isOfHealth });
  const mayRemark = heard && !isCareful() && !isOfHealth;
  return (mayRemark && remarkOn(heard, told, lately, plain)) || plain;
}
