/*
 * Answers a question about one night with a sentence and, where there is something to show, a
 * table. The sleep state is built first and the night's summary, date and check-in come from it;
 * the question is parsed apart from that into figures and a kind. Early returns deal with what
 * isn't there: pauses, the whole night, or its measurements. Past them the night is measured, and
 * the sentence is pieced together from the asked figures, a doubt or a verdict. The spoken words
 * draw on the night as filtered for the AI, the check-in card on the unfiltered answers.
 */
import { plainText } from "@/core/plainText";
import { nightForAi } from "@/features/mind/memory/facts/nightForAi";
import { hasNightDevice } from "@/features/nights/devices/userDevices";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import { tellBreathSignal } from "@/features/nights/sleepWording/breathSignal";
import { checkInAnswers, tellCheckIn } from "@/features/nights/sleepWording/checkInAnswers";
import { buildLastNightSummary } from "@/features/nights/sleepWording/sleepSummary";
import type { ToolAnswer } from "../agentTypes";
import { findLength } from "../requests/clockTimes";
import { nameUnknown, tellAskedFigures, tellPauses } from "./askedFigures";
import { HOW_SURE, LAY_STILL, nightOf, tellUnknownNight } from "./askedNights";
import { NORMS, tellNorm, tellWhy } from "./besideUsual";
import type { NightFigure, QuestionKind } from "./learnt/labels";
import { readNightQuestion } from "./nightQuestion";
import { LOCAL, MISSING, problem } from "./nightTables";

const NEXT = ["最近7天怎么样", "今晚帮我安排", "有什么助眠好物"];

/** "I didn't sleep at all last night", and neither badly nor too little. */
const SAYS_AWAKE = /没睡(?=$|[，,。？?！!\s啊呀呢]|觉|着$)|没合眼/;

/**
 * A night asked for by date is explained first, whatever the device. For last night a paired
 * device outranks a fragment, so its owner is told to sync even when only half a night is there.
 */
function tellMissing(endDate: NightDate | undefined, state: ReturnType<typeof buildConsumptionSleepState>): ToolAnswer {
  const { targetNightState } = state;
  if (endDate) return problem(...tellUnknownNight(endDate, targetNightState));
  const [summary, suggest] = hasNightDevice()
    ? [
        "还没有收到昨夜的睡眠：可能没同步，也可能没测到。同步过来以后，我就能帮你看。",
        "在设备页点「同步数据」，或先做晨间打卡",
      ]
    : targetNightState === "fragment"
      ? ["昨夜只记到一半，后来睡得怎样我就不猜了。", "做个晨间打卡，告诉我睡得怎样"]
      : ["还没有昨夜睡眠数据。连接戒指或开启监测，明早我就能帮你看。", "试试说「帮我连接设备」或今晚开启睡眠监测"];
  return problem(summary, "暂无昨夜睡眠记录", suggest);
}

/**
 * Kinds other than these two give an empty string, which can be appended without a check.
 */
function judge(kind: QuestionKind, figures: readonly NightFigure[], night: SleepNight): string {
  if (kind === "norm") return tellNorm(figures, night);
  return kind === "why" ? tellWhy(night) : "";
}
const SCORE: readonly NightFigure[] = ["score"];

/** Tells of last night, or of an earlier one when `endDate` says which: what was asked for, or else how it was. */
export function tellOneNight(question: string, endDate?: NightDate): ToolAnswer {
  const state = buildConsumptionSleepState(endDate);
  const { lastNight, targetNightDate, isSubjectiveEstimated } = state;
  const { record, headline, oneLiner, tableRows } = buildLastNightSummary(state);
  const { figures, kind } = readNightQuestion(question);
  const name = nightOf(targetNightDate);
  const [cells = []] = tableRows;
  // The first cell is the date, which is there even when nothing was measured, so it must not
  // count.
  const isMeasured = cells.slice(1).some((cell) => cell !== MISSING);
  const answers = checkInAnswers(lastNight);
  // The card is the user's alone, its words stay in the conversation that the AI reads.
  const openNight = lastNight && nightForAi(lastNight);
  const told = tellCheckIn(openNight);
  // A record is not enough: the night held must carry the asked date and offer a measured figure
  // or a check-in answer.
  const isKnown = record !== null && lastNight?.nightDate === targetNightDate && (isMeasured || answers.length > 0);
  // Stands before the missing-night replies, so that asking about pauses gets its own answer even
  // if there is only a check-in. A date after last night falls through to the tests below.
  if (!(isKnown && isMeasured) && figures.includes("pauses") && targetNightDate <= getLastNightDate())
    return { summary: name + tellPauses(null), payload: { kind: "text", markdown: "" }, followUpChips: NEXT };
  // "I slept four hours, is that normal?" needs no record.
  if (!isKnown && kind === "norm" && figures[0] && findLength(question))
    return { summary: NORMS[figures[0]], payload: { kind: "text", markdown: "" } };
  if (!isKnown) return tellMissing(endDate, state);
  // From here the night is known, so without measurements it must have check-in answers to fill
  // the card.
  if (!isMeasured) {
    const unknown = (openNight && nameUnknown(figures, openNight)) || "时长和评分";
    return {
      summary: `${name}你打过卡${told && `：${told}`}。没有设备记录，${unknown}我就不猜了。`,
      payload: {
        kind: "table",
        title: `${name} · 你的打卡`,
        columns: ["项目", "你的回答"],
        rows: answers,
        source: "晨间打卡",
      },
      followUpChips: NEXT,
    };
  }
  const others = [told && `你打卡时说${told}`, cells.includes(MISSING) && "部分睡眠指标缺测，表格用横线标记"];
  const summary = [oneLiner, ...others].filter(Boolean).join("。");
  // Who asks whether or why it is so hears first how it is.
  const asked = figures.length || (kind !== "norm" && kind !== "why") ? figures : SCORE;
  const figure = openNight ? tellAskedFigures(asked, question, openNight, name) : "";
  const doubt = SAYS_AWAKE.test(plainText(question)) ? `${figure ? "" : `${name}有记录：`}${LAY_STILL}。` : "";
  // Judges `asked`, not `figures`: a bare "is that normal?" names no figure and is judged by the
  // score.
  const more = openNight && judge(kind, asked, openNight);
  const answer = figure + (kind === "trust" ? HOW_SURE : doubt) + (more || "");
  const signal = tellBreathSignal(record);
  // The optional group matches an empty start too, so a headline without "·" still gets the
  // night's name in front.
  const lead = signal ? name : `${endDate ? headline.replace(/^(.*·)?/, `${name}：`) : headline}。`;
  // The table shows the rest; only what a doctor should see is told unasked.
  const unasked = signal && !figures.includes("pauses") ? `${signal}。` : "";
  return {
    summary: answer ? answer + unasked : lead + summary,
    payload: {
      kind: "table",
      title: headline.replace(/^(.*·)?/, `${name} · `),
      columns: ["日期", "评分", "时长", "深睡", "入睡", "觉醒"],
      rows: tableRows,
      summary,
      source: isSubjectiveEstimated ? `${LOCAL} · 主观估算` : LOCAL,
    },
    followUpChips: NEXT,
  };
}
