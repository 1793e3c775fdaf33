/*
 * Measures how well questions about past nights are answered, once by the tools alone and once in
 * the whole conversation. `judge` opens the week belonging to each point in time, puts its
 * questions and has `isAnswered` compare the first sentence of each answer with the figures of the
 * ring nights. `report` prints the shares and returns that of the unseen sets, which each test
 * holds against its own threshold.
 */
import { mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type RunningServer, startServer } from "@server/app";
import type { openTalk } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { mean } from "@/core/mean";
import { rollCivilDays } from "@/core/time";
import { groupBy, UNSEEN } from "./lists";
import { DAY, minuteOf, type Night, openWeek, readRows, weekBefore } from "./ringWeeks";

type Figure = keyof Night["figures"];

/**
 * `wants` is a list of words whose last one names the figure. Before it stands a day, two days, or
 * a word such as mean, sum, most or least.
 */
interface Asked {
  now: string;
  question: string;
  wants: string;
  set: string;
}
const asked = readRows("asked.tsv")
  .map(([now = "", question = "", wants = "", set = ""]): Asked => ({ now, question, wants, set }))
  .filter(({ now }) => now.startsWith("2"));

/**
 * Dates, brackets and spans of days are cut out first, because their digits would be taken for the
 * amount. "12月8日晚上睡了7小时20分钟" becomes "睡了7小时20分钟", which gives 440.
 */
const NAMED = /(?:\d+月)?\d+日(?:晚上?)?(?:到(?:\d+月)?\d+日早)?|（[^）]*）|过去 ?\d+ ?天/g;
/** The first amount that an answer tells: minutes, a clock's hour, or a number. */
function firstAmount(sentence: string): number | undefined {
  const words = sentence.replace(NAMED, "");
  // The order matters: hours are tried before a bare number, or 7小时20分钟 would be read as 7.
  const [found, clock, hours, minutes, number] =
    /(\d\d:\d\d)|(?:(\d+) ?小时)(?:(\d+) ?分钟?)?|(\d+(?:\.\d+)?)/.exec(words) ?? [];
  // Words for "none" count as zero. Without them the result is undefined, which `isAbout` turns
  // into a miss.
  if (found === undefined) return /没有|没醒/.test(words) ? 0 : undefined;
  // Counted from noon, as the figures are: 23:30 gives 690 and 00:15 gives 735, so midnight makes
  // no jump between them.
  if (clock) return (minuteOf(clock) + DAY / 2) % DAY;
  return hours ? Number(hours) * 60 + Number(minutes ?? 0) : Number(number);
}

/**
 * A weekday after the word rules the match out, since 上周三 means one day and not a week.
 */
const WEEK = /([这上])个?(?:周|星期|礼拜)(?![一二三四五六日天末])/;
/** "My mean this week": who names a week is told of its mornings, and not of seven. */
function ofNamedWeek(known: readonly Night[], { question, now }: Asked): readonly Night[] {
  const [, which] = WEEK.exec(question) ?? [];
  if (!which) return known;
  const today = now.slice(0, 10);
  // Sunday is 0 in JavaScript; the shift makes Monday 0 and Sunday 6.
  const sinceMonday = (new Date(`${today}T00:00:00Z`).getUTCDay() + 6) % 7;
  const monday = rollCivilDays(today, -sinceMonday - (which === "上" ? 7 : 0));
  // A morning belongs to the evening before it. For Monday 7 December the evenings run from the
  // 6th to the 12th, and the dates compare correctly as text.
  return known.filter(({ evening }) => evening >= rollCivilDays(monday, -1) && evening < rollCivilDays(monday, 6));
}

/** Whether the answer's first sentence tells what was asked for. */
function isAnswered(row: Asked, answer: string, plain: string): boolean {
  const { wants, now } = row;
  const known = weekBefore(now);
  const last = rollCivilDays(now.slice(0, 10), -1);
  const [first = ""] = answer.split("。");
  const names = ({ evening }: Night) =>
    (evening === last && /昨[夜晚]/.test(first)) ||
    first.includes(`${Number(evening.slice(5, 7))}月${Number(evening.slice(8))}日`);
  const words = wants.split(" ");
  const figure = words.at(-1) as Figure;
  const [kind = "", other = ""] = words;
  // For "how" no figure is checked: the answer must be the very one that the plain question gets.
  if ((figure as string) === "how") return answer === plain;
  const of = ({ figures }: Night) => figures[figure];
  const isAbout = (value: number, most = 1) => Math.abs((firstAmount(first) ?? Number.NaN) - value) <= most;
  // The day of the month is enough to find a night, because `weekBefore` stays within one month.
  const nightOf = (day: string) => known.find(({ evening }) => Number(evening.slice(8)) === Number(day));
  const values = ofNamedWeek(known, row).map(of);
  // An average may be a minute off. For `times` the margin is 0.06, which lets a mean of 2.14 be
  // told as 2.1.
  if (kind === "mean") return isAbout(mean(values), figure === "times" ? 0.06 : 1);
  if (kind === "sum")
    return isAbout(
      values.reduce((sum, value) => sum + value, 0),
      0,
    );
  // If several nights share the extreme value, naming one of them is enough.
  if (kind === "most" || kind === "least") {
    const furthest = kind === "most" ? Math.max(...values) : Math.min(...values);
    return known.some((night) => of(night) === furthest && names(night));
  }
  // With a single day, `other` is the figure's name. It gives no number, so `two` stays undefined.
  const [one, two] = [nightOf(kind), nightOf(other)];
  if (!one) return false;
  // Waking is stored as minutes from noon without being wrapped, while a clock in the answer is;
  // the remainder brings both to the same scale.
  if (!two) return names(one) && isAbout(of(one) % DAY, 0);
  const difference = Math.abs(of(one) - of(two));
  return names(one) && names(two) && (difference ? isAbout(difference, 0) : /一样|持平/.test(first));
}

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
// `log` is left alone here, unlike in the other measurements, because `report` prints with it.
for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeAll(async () => {
  server = await startServer();
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

async function openOn(now: string) {
  talk = await openWeek(server, now);
}

const share = (part: number, whole: number) => `${((100 * part) / whole).toFixed(1)} % of ${whole}`;

/** Says what was judged, by set and by what was wanted; what failed in the sets that may be read goes to a file. */
function report(name: string, judged: readonly (Asked & { isRight: boolean; answer: string })[]): number {
  // "8 9 slept" counts as two, "8 slept" as one, "mean slept" as mean and "8 how" as how.
  const kindOf = ({ wants }: Asked) =>
    /^\d+ \d/.test(wants) ? "two" : wants.replace(/^\d+ (?!how)\w+/, "one").replace(/^\d+ | .*/g, "");
  // Each judged row is counted twice, once under its set and once under its kind.
  const lines = [({ set }: Asked) => `set ${set}`, kindOf].flatMap((groupOf) => {
    const groups = groupBy(judged, groupOf);
    return [...groups].map(
      ([group, rows]) => `${group}: ${share(rows.filter(({ isRight }) => isRight).length, rows.length)}`,
    );
  });
  const failed = judged.filter(({ isRight, set }) => !isRight && !UNSEEN.includes(set));
  const path = join(mkdtempSync(join(tmpdir(), "velmo-nights-")), `${name}.tsv`);
  writeFileSync(
    path,
    failed.map(({ wants, set, question, answer }) => [wants, set, question, answer].join("\t")).join("\n"),
  );
  const unseen = judged.filter(({ set }) => UNSEEN.includes(set));
  const right = unseen.filter(({ isRight }) => isRight).length;
  console.log([`${name}: ${share(right, unseen.length)} unseen`, ...lines, `failed: ${path}`].join("\n"));
  // Without any unseen rows this is NaN, and the caller's threshold fails.
  return right / unseen.length;
}

const plainQuestion = ({ wants, now }: Asked): string => {
  const [day = ""] = wants.split(" ");
  return Number(day) === Number(rollCivilDays(now.slice(0, 10), -1).slice(8))
    ? "昨晚睡得怎么样"
    : `${Number(now.slice(5, 7))}月${day}号晚上睡得怎么样`;
};

/** All that is answered: beside the night, Velmo may have a word for what else was told. */
type Answer = (question: string, now: string) => Promise<readonly string[]>;
async function judge(answer: Answer) {
  const judged: (Asked & { isRight: boolean; answer: string })[] = [];
  // Grouped by time, so that a week is filled in once and not again for each question.
  for (const [now, rows] of groupBy(asked, ({ now }) => now)) {
    await openOn(now);
    for (const row of rows) {
      const told = await answer(row.question, now);
      // The second question is put just for "how" rows; the others need no answer to compare with.
      const [plain = ""] = row.wants.endsWith("how") ? await answer(plainQuestion(row), now) : [];
      const isRight = told.some((words) => isAnswered(row, words, plain));
      judged.push({ ...row, answer: told.join(" / ").replaceAll("\n", " "), isRight });
    }
  }
  return judged;
}

it("is answered by the tools with what was asked for", async () => {
  const judged = await judge(async (question) => {
    const { resolveAgentTool, toolForHeard } = await import("@/features/talk/agent/registry");
    // If no tool takes the question by itself, it is handed on as one about nights with full
    // sureness.
    const match =
      resolveAgentTool(question, { requireExplicitIntent: true }) ??
      toolForHeard({ label: "nights", sureness: 1 }, question);
    // No tool means an empty list, and that is judged as wrong.
    return match ? [(await match.tool.run(match.args)).summary] : [];
  });
  expect(report("tools", judged)).toBeGreaterThan(0.85);
});

it("is answered in the conversation with what was asked for", async () => {
  const judged = await judge(async (question, now) => {
    // Each question stands alone: after a danger card, or in an open case, others would be answered otherwise.
    if (talk.currentDanger() || talk.getConsultSessionSync()) await openOn(now);
    talk.session.lastAnswer = null;
    const replies = await talk.say(question);
    return replies.flatMap(({ role, text }) => (role === "ai" && text ? text : []));
  });
  expect(report("talk", judged)).toBeGreaterThan(0.7);
});
