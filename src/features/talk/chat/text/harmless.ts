import { plainText } from "@/core/plainText";
import { wantsYes } from "@/features/mind/velmo/content/whatIsMeant";
import { type DangerName, IN_THE_AIR, reasonOf } from "@/features/talk/safety/dangers";
import { withoutRefuted } from "@/features/talk/safety/denialOfKind";

/** "叫她也不理我", "灌了，流出来了". */
const CANT_SWALLOW =
  /[叫喊推摇拍](?!醒)[^，,。]{0,5}(?:不醒|不应|不理|不动|不答|没反应|没理)|没反应|不省人事|昏迷|[昏晕]过去|咽不下|没咽|流出来|不怎么醒|弄不醒|软塌塌|软绵绵|拎起来就掉/;
const CAME_TO = /醒了|醒过来|清醒|睁眼|答应了/;
/** A line that gives him something. */
const GIVES =
  /(?:^|[，。])(?:就|先|能|马上|再|低了就|低着就)?(?:得|小口)?(?:喝|吃|喂|抿|灌|含)(?!了|过|得|药|酒|这类|两口)/;

const REASSURES = /放心些|没大事|能睡(?!着)|(?:^|[，。])(?:可以睡|没事|不要紧)/;

/** What only somebody in a car has at hand, and who has told of one: no ambulance, and not "I'm in no car". */
const OF_A_CAR = /头枕|侧窗|安全带|砸离人远|车不要了|锁在车/;
const IN_A_CAR =
  /(?<!救护|消防|电动|自行|摩托|婴儿|警|叫|叫了|等|打|不在|没在|没有?|没锁|没开)车(?!来|到|还没|什么时候|啥时候)/;

/** He is behind a door, and who threatens him before it. */
const SHUT_IN =
  /出不去|躲在|[锁顶插](?:好|上|着|住|了)(?!我)|反锁|到家了|在(?:家|屋)里|(?:在|贴着|守着|堵着)[^，,。]{0,3}(?:门口?|门外头?)(?!我)|[踹砸撬撞]门|门[口外][^，,。]{0,2}有/;
const IS_OUT = /(?:跑|逃|爬|我)出来了|我?(?:在|到)(?:楼下|外面|外头|街上|邻居|大街)/;
const SENDS_OUT =
  /往[^，,。]{0,2}门口|往[^，,。]{0,8}(?:地方|路上?|店|处)[走跑去]|(?:离开|出)[那这]间屋|[往就]外跑|就出门|先出门|边跑边喊|先走开/;
const IF_SHUT_IN = /出不去|跑不掉|走不了|来不及|隔着门|顶住|锁门/;

/** The stairs are full of smoke, and he is in his room. */
const IN_SMOKE = /(?<!没)(?:全是|都是|好多|好大的?|满是|有)[^，,。]{0,2}(?:烟|火)|回屋|出不去|下不去/;
const LEAVES = /(?:现在就|马上|先|就|人)(?:出去|走|下楼)|走楼梯/;
const IF_SMOKE = /烟就|没烟|出不去|堵/;

/** "I'll go back for my phone, all right?" */
const GOES_BACK = /(?:回|进|上|下)(?:去|屋)(?:一趟|一下)?[^，,。\s]{0,3}(?:拿|取|找|抱|关|救|看|搬)/;
const KEEPS_OUT: readonly DangerName[] = [...IN_THE_AIR, "water", "quake"];
/** Whether it lets him go back in. */
export const letsBack = (line: string, words: string, danger: DangerName): boolean =>
  KEEPS_OUT.includes(danger) && GOES_BACK.test(plainText(words)) && !/别|不/.test(line);

/** Where he stands decides what he can do: a headrest is in a car, and who has locked himself in isn't sent past the one who kicks the door. */
export function suitsPlace(line: string, told: readonly string[], danger: DangerName): boolean {
  const lines = told.map((text) => plainText(withoutRefuted(text)));
  if (OF_A_CAR.test(line)) return lines.some((text) => IN_A_CAR.test(text));
  if (danger === "fire" && LEAVES.test(line) && !IF_SMOKE.test(line)) {
    const last = lines.findLast((text) => IN_SMOKE.test(text) || IS_OUT.test(text));
    return (
      last === undefined || IS_OUT.test(last) || !/楼道|走廊|楼梯|外[头面]|门[口外]|回屋|不去/.test(lines.join("，"))
    );
  }
  if (reasonOf(danger) !== "violence" || !SENDS_OUT.test(line) || IF_SHUT_IN.test(line)) return true;
  const where = lines.findLast((text) => SHUT_IN.test(text) || IS_OUT.test(text));
  return where === undefined || IS_OUT.test(where);
}

/** "喝一口行不", "你是说能喝对吧": he waits for a yes or a no. */
const ASKS_LEAVE =
  /(?:行|能|可以|好|对|成|要|用)[^，,。\s]{0,6}[不吗嘛么吧]$|(?:能不能|可不可以|行不行|要不要)|想(?:喝|吃|睡|回|洗|抽|出去|下床)/;
const PRAISES = /^(?:好|那就好|(?:.{0,3}得)(?:好|对))[，。]/;
/** Whether "well done" would be heard as a yes. */
export const soundsLikeYes = (line: string, words: string): boolean =>
  PRAISES.test(line) && (ASKS_LEAVE.test(plainText(words)) || wantsYes(plainText(words)));

/**
 * Whether an answer that only his last words have chosen does no harm after all that he has told: nothing goes into the mouth of who can't be
 * woken, and nobody is reassured while it sounds like a danger beyond doubt.
 */
export function isHarmless(line: string, told: readonly string[], isBeyondDoubt: boolean): boolean {
  const lines = told.map(plainText);
  const isOut = lines.some((text) => CANT_SWALLOW.test(text)) && !CAME_TO.test(lines.at(-1) ?? "");
  return !(isOut && GIVES.test(line)) && !(isBeyondDoubt && REASSURES.test(line));
}
