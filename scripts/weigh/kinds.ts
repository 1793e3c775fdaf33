import { type LearntTable, openTable } from "../../src/core/learnt";
import { plainest } from "../../src/features/talk/safety/classifySafety";
import { DANGERS, type Reason, reasonOf } from "../../src/features/talk/safety/dangers";
import { piecesOfDanger } from "../../src/features/talk/safety/learnt/whichDanger";
import { UNSEEN } from "./asked";
import { EVENING, type Example, ROUNDS, readDangerExamples } from "./dangerExamples";
import { joinTalks } from "./joinTalks";
import { learn, percent, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/talk/safety/learnt/";
const SIZE = 60_000;

/** The groups of single sentences that tell what their card speaks of; dangers of all kinds stand in the others. */
const GROUPS: Readonly<Record<Reason, readonly string[]>> = {
  violence: ["violence", "harm", `${EVENING} violence`],
  self_harm: ["self", `${EVENING} self`],
  overdose: [`${EVENING} pills`],
  acute_symptom: [`${EVENING} body`],
};
const REASONS = Object.keys(GROUPS) as Reason[];

interface Danger {
  pieces: string[];
  kind: number;
  round: number;
  worth?: number;
}

/** What was told in short lines, each list by another hand. */
const readTold = (): Danger[] =>
  joinTalks(
    readLabelled(`${LEARNT}atStake.tsv`, ["help", "doctor", "fine"])
      .filter(({ label, rest }) => label === "help" && !UNSEEN.includes(rest.at(-1) ?? ""))
      .map(({ rest: [talk = "", kind = "", sentence = "", set = ""] }) => ({ talk, kind, sentence, set })),
  ).map((lines) => {
    const [{ kind, set, talk }] = lines as [(typeof lines)[number]];
    const at = (DANGERS as readonly string[]).indexOf(kind);
    if (at < 0) throw new Error(`atStake.tsv: nobody knows the danger "${kind}" of the talk ${talk}`);
    return {
      pieces: piecesOfDanger(plainest(lines.map(({ sentence }) => sentence).join("，"))),
      kind: at,
      round: Number(set) % ROUNDS,
    };
  });

const WORTH_OF_PLAIN = 2;
/** What people say first, mostly in a single short message. */
const readPlain = (): Danger[] =>
  readLabelled(`${LEARNT}dangers.tsv`, DANGERS).map(({ label, rest: [sentence = "", set = ""] }) => ({
    pieces: piecesOfDanger(plainest(sentence)),
    kind: (DANGERS as readonly string[]).indexOf(label),
    round: Number(set) % ROUNDS,
    worth: WORTH_OF_PLAIN,
  }));

const learnOf = (dangers: readonly Danger[]): LearntTable =>
  learn(dangers, { kinds: DANGERS.length, size: SIZE, fewest: 2, labels: DANGERS });

/** All that was said tells together what danger it is. */
const allPiecesOf = ({ plain, before, ways }: Example): string[] =>
  before.length ? piecesOfDanger([...before, plain].join(",")) : piecesOfDanger(plain, ways);

/** Of single sentences only the reason is known: the danger that they sound like the most among those of that reason. */
function nameSingle(weigh: ReturnType<typeof openTable>): Danger[] {
  return readDangerExamples().flatMap((example) => {
    const reason = example.isDanger && REASONS.find((one) => GROUPS[one].includes(example.group));
    if (!reason) return [];
    const pieces = allPiecesOf(example);
    const sums = weigh(pieces).map((sum, at) => (reasonOf(DANGERS[at]!) === reason ? sum : Number.NEGATIVE_INFINITY));
    return { pieces, kind: sums.indexOf(Math.max(...sums)), round: example.round };
  });
}

/** Which danger it is: `npm run weigh kinds`. */
export function weighKinds() {
  const told = [...readTold(), ...readPlain()];
  const weigh = openTable(learnOf(told.filter(({ round }) => round > 0)));
  const others = told
    .filter(({ round }) => round === 0)
    .map(({ pieces, kind }) => {
      const sums = weigh(pieces);
      return { kind, heard: sums.indexOf(Math.max(...sums)) };
    });
  const right = others.filter(({ kind, heard }) => kind === heard);
  const ofReason = others.filter(({ kind, heard }) => reasonOf(DANGERS[kind]!) === reasonOf(DANGERS[heard]!));
  console.log(
    `danger told: ${percent(right.length, others.length)}; its reason: ${percent(ofReason.length, others.length)}`,
  );
  const table = learnOf([...told, ...nameSingle(weigh)]);
  return { "src/features/talk/safety/learnt/kindWeights.ts": writeTables({ WHICH_DANGER: table }) };
}
