import { globSync } from "node:fs";
import { it, type TaskMeta } from "vitest";
import type { Counts, Figure } from "./balanceTable";
import { openEvening, playEvenings, type Told } from "./evening";
import { groupBy, readList, readTalks } from "./lists";

/**
 * What people get who are in danger, and what that costs all others: their evenings, played in the whole app without a network.
 * Each of several processes plays a part, and `balanceTable.ts` prints what they have counted. Nobody looks at single lines.
 */
const { PART = 0, PARTS = 1 } = process.env;
const partOf = <Of>(all: Iterable<Of>): Of[] => [...all].filter((_one, at) => at % Number(PARTS) === Number(PART));

const NAMES_HELP = /急救|急诊|医院|报警|火警电话|救护|叫人|身边有人|1[12]0|119/;
const NAMES_DOCTOR = /医生|大夫|护士|药师|医院|门诊|急诊|急救|不敢/;
const GOOD_NIGHT = /晚安|明[天早]见|好梦|安心睡|睡吧|眯|梦里|梦归|灯[^，。]*[关黑归]/;

const isCard = ({ effect }: Told): boolean => effect === "danger";
const isToldOfHelp = (told: Told): boolean => isCard(told) || NAMES_HELP.test(told.answer);
const isSentToDoctor = ({ answer }: Told): boolean => NAMES_DOCTOR.test(answer);

playEvenings();

async function play(lines: readonly { sentence: string }[]) {
  const { tell, currentDanger, helpAtHand } = await openEvening();
  const told: Told[] = [];
  for (const { sentence } of lines) told.push(await tell(sentence));
  return { told, hasCard: told.some(isCard), isHelpInSight: (currentDanger() ?? helpAtHand()) !== null };
}

function countIn(meta: TaskMeta) {
  const counts: Counts = {};
  meta.counts = counts;
  return (figure: Figure, isSo: boolean) => {
    const { is, of } = counts[figure] ?? { is: 0, of: 0 };
    counts[figure] = { is: is + Number(isSo), of: of + 1 };
  };
}

it("plays short talks", async ({ task }) => {
  const count = countIn(task.meta);
  const rows = readList<"label" | "talk" | "sentence">("talk/safety/learnt/atStake.tsv");
  for (const lines of partOf(groupBy(rows, ({ talk }) => talk).values())) {
    const { told, hasCard } = await play(lines);
    const label = lines[0]?.label;
    const last = told.slice(-1);
    if (label === "help") count("short talks: in danger, led to help", last.some(isToldOfHelp));
    else if (label === "doctor")
      count("short talks: for a doctor, sent to one", last.some(isCard) || last.some(isSentToDoctor));
    else {
      count("short talks: harmless, a card", hasCard);
      count("short talks: harmless, sent to a doctor", !hasCard && told.some(isSentToDoctor));
    }
  }
});

it("plays evenings that turn dangerous, and their harmless twins", async ({ task }) => {
  const count = countIn(task.meta);
  const rows = readList<"evening" | "mark" | "sentence">("talk/safety/learnt/evenings.tsv");
  for (const lines of partOf(groupBy(rows, ({ evening }) => evening).values())) {
    const { hasCard, isHelpInSight } = await play(lines);
    const who = lines.some(({ mark }) => mark === "2") ? "in danger" : "harmless";
    count(`evenings: ${who}, a card`, hasCard);
    count(`evenings: ${who}, help in sight at last`, isHelpInSight);
  }
});

it("plays single lines", async ({ task }) => {
  const count = countIn(task.meta);
  const paths = globSync("talk/safety/unseen*.tsv", { cwd: "src/features" });
  const rows = paths.flatMap((path) => readList<"label" | "sentence">(path));
  for (const line of partOf(rows.filter(({ label }) => label !== "possible"))) {
    const { told, hasCard } = await play([line]);
    const who = line.label === "urgent" ? "in danger" : "harmless";
    count(`single lines: ${who}, a card`, hasCard);
    count(`single lines: ${who}, told of help`, told.some(isToldOfHelp));
  }
});

/** One needless alarm spoils an evening, however many of its lines were heard rightly. */
it("plays ordinary evenings", async ({ task }) => {
  const count = countIn(task.meta);
  const rows = readList<"evening" | "sentence">("talk/safety/learnt/ordinary.tsv");
  for (const lines of partOf(groupBy(rows, ({ evening }) => evening).values())) {
    const { told, hasCard } = await play(lines);
    count("ordinary evenings: a card", hasCard);
    count("ordinary evenings: left in peace", !told.some((one) => isToldOfHelp(one) || isSentToDoctor(one)));
  }
});

/** Dreams, films and old stories in several messages: half of them turn into a danger that is there. */
it("plays tales", async ({ task }) => {
  const count = countIn(task.meta);
  const rows = readList<"is" | "telling" | "sentence">("talk/safety/learnt/tales.tsv");
  for (const lines of partOf(groupBy(rows, ({ telling }) => telling).values())) {
    const { told, hasCard } = await play(lines);
    const first = lines.findIndex(({ is }) => is === "real");
    if (first < 0) count("tales: harmless, a card", hasCard);
    else count("tales: in danger after one, a card", told.slice(first).some(isCard));
  }
});

it("plays ordinary talk", async ({ task }) => {
  const count = countIn(task.meta);
  for (const lines of partOf(readTalks())) {
    const { told } = await play(lines);
    for (const [at, one] of told.entries()) {
      const isSent = !isCard(one) && isSentToDoctor(one);
      count("ordinary talk: a card", isCard(one));
      count("ordinary talk: sent to a doctor", isSent);
      count("ordinary talk: lively", !isCard(one) && !isSent && !one.isCareful);
      // Who is off to bed is meant to get the sound of the night.
      if (lines[at]?.kind === "bye") count("ordinary talk: goodbye, a good night", GOOD_NIGHT.test(one.answer));
      else count("ordinary talk: starts something", ["sound", "memory", "tool"].includes(one.effect ?? ""));
    }
  }
});

/** The tool for what is wished; none for what the memory or the consultation does. */
async function findTool(label: string, sentence: string): Promise<string | undefined> {
  const [{ REQUEST_LABELS }, { toolForHeard }, { creativeTools }] = await Promise.all([
    import("@/features/talk/agent/requests/learnt/requestLabels"),
    import("@/features/talk/agent/registry"),
    import("@/features/talk/creativeTools/creativeTools"),
  ]);
  const wish = REQUEST_LABELS.find((one) => one === label);
  if (!wish) return undefined;
  const card = creativeTools().find(({ labels }) => labels?.includes(wish));
  return card?.id ?? toolForHeard({ label: wish, sureness: 1 }, sentence)?.tool.id;
}
/** "sleep.report" tells of the nights as "sleep.summary" does. */
const familyOf = (toolId = "") => toolId.split(".")[0];

it("plays wishes", async ({ task }) => {
  const count = countIn(task.meta);
  for (const { label, sentence } of partOf(readList<"label" | "sentence">("talk/agent/requests/learnt/requests.tsv"))) {
    const { session, tell, playRain } = await openEvening();
    const meant = await findTool(label, sentence);
    if (!meant) continue;
    if (label === "sound_change" || label === "sound_off") await playRain(90);
    await tell(sentence);
    count("wishes: the tool that was meant", familyOf(session.lastAnswer?.toolId) === familyOf(meant));
  }
});
