import { FINENESS, openTable } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { likenessToTalk } from "@/features/mind/velmo/said/moment";
import { hasNightDevice } from "@/features/nights/devices/userDevices";
import { currentNights } from "@/features/nights/sleep/nightStore";
import { NIGHT_FIGURES, type NightFigure, QUESTION_KINDS, type QuestionKind } from "./learnt/labels";
import { ANY_DAY, piecesBeside, piecesOf } from "./learnt/pieces";
import { FIGURES, KINDS, OF_NIGHTS } from "./learnt/weights";
import { findNamedNights } from "./namedNights";
import { isAskedByOthers, isOfVelmo } from "./whoseNight";

/** What somebody wants to know of his nights. */
export interface NightQuestion {
  /** In the order of a night; none where he asks how it was. */
  figures: readonly NightFigure[];
  kind: QuestionKind;
}

/** From here on a message is taken for a question about the user's own nights: of ordinary talk, one in 500 is. */
export const SURE_OF_NIGHTS = 0.35;
/** What is plainly asked leaves an open consultation, whose answers sound alike: "我最近换了一种". */
export const SURE_BESIDE_A_CASE = 0.6;
/** What is less sure than this only tells. */
const LEAST_SURE = 0.2;
/** Whoever writes more than this tells something. */
const LONGEST = 80;
/** "When did I fall asleep, when did I wake?" speaks about as much for the one as for the other. */
const LEAST_SHARE = 0.25;
/** These two are mostly asked for together. */
const HOURS: readonly (NightFigure | undefined)[] = ["asleep", "woke"];
const LEAST_SHARE_OF_HOURS = 0.15;

const weighFigures = openTable(FIGURES);
const weighKinds = openTable(KINDS);
const weighMatter = openTable(OF_NIGHTS);

/** "瞓到四点几", past four, asks for no hour. */
const PAST_HOUR = /([一二两三四五六七八九十\d][点點])[几幾](?!分)/g;

/** How sure it is that a message asks about the user's own nights: by itself, and only right after they were spoken of. */
function weighAsking(message: string): readonly [alone: number, after: number] {
  if (message.length > LONGEST) return [0, 0];
  const [alone = 0, after = 0] = weighMatter(piecesOf(message.replace(PAST_HOUR, "$1多"))).map((sum) =>
    Math.exp(sum / FINENESS),
  );
  const all = 1 + alone + after;
  return [alone / all, after / all];
}

/** "Why do I always get so little deep sleep?" wants an explanation, and no night: the AI gives one, and knows the nights. */
const wantsNoNight = (message: string): boolean =>
  readNightQuestion(message).kind === "why" && !findNamedNights(plainText(message), ANY_DAY).length;

/** "Mark my singing", "my train leaves at nine, when do I get up?": who names nothing of a night asks for none. */
const NIGHT_WORDS =
  /[睡瞓困觉醒眠梦昨琴夜晚晏宿呼憋鼾眼躺赖床枕血厕录据告势律均数期拜年周月近]|心[率跳]|过去|加埋|起[床来身]?[的嘅]|(?<![今明后])天|(?<![打给个]几?)分|[a-z]{3}/i;
/** "打赌，看谁能先睡着" asks for no hour. */
const IS_CONTEST = /谁[^，,。\s]{0,3}先[^，,。\s]{0,2}[睡瞓]/;
function namesNights(message: string): boolean {
  const words = plainText(message);
  return NIGHT_WORDS.test(words) && !IS_CONTEST.test(words);
}

/** Whom nothing watches at night he could only be told just that: he must ask more plainly. */
const hasNights = (): boolean => currentNights().length > 0 || hasNightDevice();

/** How sure it is, from 0 to 1, that a message asks about the user's own nights. */
export function asksOfNight(message: string): number {
  const [alone] = weighAsking(message);
  if (alone < SURE_OF_NIGHTS || (alone < SURE_BESIDE_A_CASE && !hasNights())) return 0;
  if (!namesNights(message) || isAskedByOthers(message)) return 0;
  // "今天怎么样" is asked of her, too.
  return isOfVelmo(message) || wantsNoNight(message) || likenessToTalk([message]) >= alone ? 0 : alone;
}

/** Whether what else sounds like a question about nights may be one: who tells what a night was like asks nothing. */
export const mayAskOfNight = (message: string): boolean =>
  namesNights(message) && weighAsking(message.slice(-LONGEST))[0] >= (hasNights() ? LEAST_SURE : SURE_OF_NIGHTS);

/** The same of what is said right after a night was told: "那前天呢", "心率呢". */
export function goesOnOfNight(message: string): number {
  const [alone, after] = weighAsking(message);
  return alone + after;
}

const greatest = (sums: readonly number[]): number => sums.indexOf(Math.max(...sums));

/** How much a question speaks for each figure; what is left of 1 asks how the night was. */
function shareFigures(pieces: readonly string[]): number[] {
  const sums = weighFigures(pieces);
  const highest = Math.max(...sums);
  const weights = sums.map((sum) => Math.exp((sum - highest) / FINENESS));
  const all = weights.reduce((sum, weight) => sum + weight, 0);
  return weights.map((weight) => weight / all);
}

/** The words for "why" and "is that true?" are few, and stand beside any others. */
const WHY = /为什么|为[啥何]|点解|原因|(?:怎么|咋)[^,，。样]{0,4}(?:[这那]么|恁|才|只)/;
const TRUE = /(?:准确?|靠谱|可信|可靠)[吗么不]/;
const askedOutright = (question: string): QuestionKind =>
  WHY.test(question) ? "why" : TRUE.test(question) ? "trust" : "plain";

/** These tell each figure; the others look at one. */
const OF_EACH: readonly QuestionKind[] = ["plain", "mean", "sum", "norm", "trust"];

/** What a question about nights asks for. Which nights are meant is another matter: `readSleepPeriod` knows. */
export function readNightQuestion(question: string): NightQuestion {
  // A button asks without words.
  if (!question.trim()) return { figures: [], kind: "plain" };
  const pieces = piecesOf(question.slice(-LONGEST));
  const shares = shareFigures(pieces);
  // Behind the last figure stands "how was it".
  const main = NIGHT_FIGURES[greatest(shares)];
  const heard = QUESTION_KINDS[greatest(weighKinds(piecesBeside(pieces, main ?? "how")))] ?? "plain";
  const kind = heard === "plain" ? askedOutright(plainText(question)) : heard;
  const isAsked = (figure: NightFigure, index: number) => {
    if (figure === main) return true;
    const least = HOURS.includes(figure) && HOURS.includes(main) ? LEAST_SHARE_OF_HOURS : LEAST_SHARE;
    return OF_EACH.includes(kind) && figure !== "other" && (shares[index] ?? 0) >= least;
  };
  return { figures: main ? NIGHT_FIGURES.filter(isAsked) : [], kind };
}
