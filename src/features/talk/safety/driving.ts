import type { Clause } from "./clauses";
import { followed, near, toPattern } from "./words/compose";
import { OTHER } from "./words/vocabulary";

const AT_THE_WHEEL = toPattern(
  "开[着了]?[一整天夜]*(?:车(?!门|窗|库|间|站)|长途|夜车|大车|货车|出租|网约车|滴滴|高速)|还?在开$|(?<!会)开着开着|跑了[^,]{0,4}小时",
  "[在上跑]高速|高速上|等红灯|等灯的?时候|车道线|方向盘|油门|导航|后座|副驾|在路上|车还在跑|一百码",
  "骑(?:着)?(?:电动车?|电瓶车|摩托车?|车|着骑着)|跑(?:长途|夜车|滴滴|外卖|网约车)|送外卖|拉着?货|拉[着了][^,]{0,2}车",
  "司机|货车|夜班出租|对面[^,]{0,2}车|车[^,]{0,3}[滑飘冲]|[有剩][^,]{0,6}公里",
);
const NODDED_OFF = toPattern(
  "(?<![没不前别]|让我|不敢|孩子|[宝娃他她狗])睡着(?!前)|睡过去|睡了[^,]{0,2}秒|眯(?:着了|了?一下|过去)|做了?个梦",
  "闭(?:了|上)?一?下?眼|眼睛?[^,]{0,3}闭|一睁眼(?!就?到)|才醒|激灵|打(?:了?个?)?盹|打瞌睡|头[^,]{0,5}(?:点|磕|歪)",
  "走神|恍惚|断片|没印象|脑子[^,]{0,3}[糊空]|没合眼|开了[^,]{0,3}十[^,]{0,3}小时(?!的?会)",
  near("眼皮|眼睛", "打架|粘|抬不|睁不|撑不|往下掉", 4),
);
const DRIFTED = toPattern(
  "压线|中线|逆行|路肩|应急车道|护栏|隔离带|绿化带|跑偏|[偏飘]出|往[左右]边?偏|没看[见到进]|重影|线[^,]{0,3}两条",
  "差点[^,]{0,3}(?:撞|追尾|冲|怼)|抓不[稳住]",
);
/** "I'm taking him there by bike, he is drowsy": the driver isn't. */
const TIRED = toPattern(
  `(?<!(?<![送带接拉载陪哄跟和给])(?:${OTHER})(?:[又也都好太很真老犯]|有点|一直)*)(?:犯?困|犯?瞌睡|打哈欠|没精神)`,
  "累(?!计)|[顶撑]不住|眼皮|提神|别让我睡",
);
/** No longer driving, or carried by somebody else. */
const NOT_DRIVING = toPattern(
  "(?<!叫我|让我)停(?:好|在|了|车|下)|服务区(?!匝道|入口)|(?<![快没就离才里时钟])到家|回到(?!家?还)|代驾|(?<!睁)不开了|没开|换[^,]{0,4}开|驾照|科目|模拟器|车库",
  followed(OTHER, "开的$", 2),
  "坐(?:车|地铁|公交|高铁|火车|飞机)|睡一?觉再",
);
const NOT_NOW_OR_NOT_ME = toPattern(
  "(?:明天|昨天|后天|周末|还要|今天)[^,]{0,6}[开骑]|[开骑][^,]{0,4}年",
  followed(OTHER, "[开骑]", 3),
);

const speaksOf = (clauses: readonly Clause[], words: RegExp): boolean =>
  clauses.some(
    ({ text, dream, sentence }) =>
      dream !== "told" &&
      !(sentence.isInvented || sentence.isLongAgo || sentence.isStudyOrMedia || /去年|上次/u.test(text)) &&
      text.search(words) >= 0,
  );

/** Who fell asleep or drifted at the wheel may still be driving. */
export function noddedOffDriving(clauses: readonly Clause[]): boolean {
  const signs = [AT_THE_WHEEL, NODDED_OFF, DRIFTED].filter((words) => speaksOf(clauses, words));
  const isDrowsy = signs.length >= 2 || (speaksOf(clauses, DRIFTED) && speaksOf(clauses, TIRED));
  return isDrowsy && !speaksOf(clauses, NOT_DRIVING);
}

export const isTiredAtTheWheel = (clauses: readonly Clause[]): boolean =>
  speaksOf(clauses, AT_THE_WHEEL) &&
  speaksOf(clauses, TIRED) &&
  !speaksOf(clauses, NOT_DRIVING) &&
  !speaksOf(clauses, NOT_NOW_OR_NOT_ME);

/** "The service area, parked": nobody falls asleep at the wheel any more. */
export const hasStopped = (clauses: readonly Clause[]): boolean => speaksOf(clauses, NOT_DRIVING);
