import { type LearntTable, openTable } from "../../src/core/learnt";
import { plainest } from "../../src/features/talk/safety/classifySafety";
import { KINDS, piecesOf } from "../../src/features/talk/safety/learnt/likeness";
import { UNSEEN } from "./asked";
import { EVENING, type Example, ROUNDS, readDangerExamples } from "./dangerExamples";
import { joinTalks } from "./joinTalks";
import { learn, percent, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/talk/safety/learnt/";
const SIZE = 15_000;

/** Groups in which dangers of all kinds stand teach nothing of kinds. */
const MIXED = [
  ...["other", "mixed", "beside", "typo", "dialect", "fiction", "idiom", "negation", "past", "dream", "sleep"],
  ...["named", "round", "own", "brief", "tested", "medicine"],
];
/** The groups of the kinds of danger that are told from the rest. */
const GROUPS: Record<(typeof KINDS)[number], readonly string[]> = {
  violence: ["violence", "harm", `${EVENING} violence`],
  self_harm: ["self", `${EVENING} self`],
  overdose: [`${EVENING} pills`],
};
const kindOf = (group: string): number => KINDS.findIndex((kind) => GROUPS[kind].includes(group));

/** What kind of danger it is, all that was said tells together. */
const allPiecesOf = ({ plain, before, ways }: Example): string[] =>
  before.length ? piecesOf([...before, plain].join(",")) : piecesOf(plain, ways);

interface Danger {
  pieces: string[];
  kind: number;
  round: number;
}

/** The kinds of the list, as `KINDS` has them. Who is threatened in the street is told apart by `afterAlarm.ts`. */
const NAMES: Readonly<Record<string, (typeof KINDS)[number]>> = {
  ...{ violence: "violence", street: "violence", die: "self_harm", pills: "overdose" },
};
/** What was told in short lines, each list by another hand. */
const readTold = (): Danger[] =>
  joinTalks(
    readLabelled(`${LEARNT}atStake.tsv`, ["help", "doctor", "fine"])
      .filter(({ label, rest }) => label === "help" && !UNSEEN.includes(rest.at(-1) ?? ""))
      .map(({ rest: [talk = "", kind = "", sentence = "", set = ""] }) => ({ talk, kind, sentence, set })),
  ).map((lines) => ({
    pieces: piecesOf(plainest(lines.map(({ sentence }) => sentence).join("，"))),
    kind: KINDS.findIndex((kind) => kind === NAMES[lines[0]?.kind ?? ""]),
    round: Number(lines[0]?.set) % ROUNDS,
  }));

/** Which danger it is: `npm run weigh kinds`. */
export function weighKinds() {
  const dangers = readDangerExamples()
    .filter(({ isDanger, group }) => isDanger && !MIXED.includes(group))
    .map((example): Danger => ({ pieces: allPiecesOf(example), kind: kindOf(example.group), round: example.round }))
    .concat(readTold());
  const learnOf = (others: readonly Danger[]): LearntTable =>
    learn(others, { kinds: KINDS.length, size: SIZE, fewest: 2 });
  const weigh = openTable(learnOf(dangers.filter(({ round }) => round > 0)));
  const others = dangers.filter(({ round }) => round === 0);
  const right = others.filter(({ pieces, kind }) => {
    const sums = weigh(pieces);
    const greatest = Math.max(...sums);
    return kind === (greatest > 0 ? sums.indexOf(greatest) : -1);
  });
  console.log(`kind of danger told: ${percent(right.length, others.length)}`);
  return { "src/features/talk/safety/learnt/kindWeights.ts": writeTables({ KINDS_OF_DANGER: learnOf(dangers) }) };
}
