import { readFileSync } from "node:fs";
import { plainText } from "../src/core/plainText";
import { readHealthMatter } from "../src/features/mind/velmo/content/healthEar";
import { answerOf } from "../src/features/mind/velmo/said/answers/menu";
import { keepCompany } from "../src/features/mind/velmo/said/company";
import { hearBesides } from "../src/features/mind/velmo/said/hearTalk";
import { listen } from "../src/features/mind/velmo/said/listen";
import { SAID_KINDS } from "../src/features/mind/velmo/said/saidKinds";
import { piecesOfWords } from "../src/features/mind/velmo/said/saidPieces";
import { findLikely, weighAll } from "../src/features/mind/velmo/said/worth";
import { hearRequest } from "../src/features/talk/agent/requests/learnt/hearRequest";
import { hearStake } from "../src/features/talk/safety/atStake";

/**
 * Why Velmo answers so by herself: `npm run why "昨天跑了五公里" "我妈做的红烧肉太咸了"`. The last message is answered, the others were said
 * before it. Shows what she hears, which answers she weighs, and the lines of `said.tsv` that taught her the most of it: mend those. Who is
 * in danger, asks about his health or wants something is answered before any of that: what the other ears hear stands at the top.
 */
const LIST = "src/features/mind/velmo/said/learnt/said.tsv";
const MOST = 8;

const told = process.argv.slice(2);
const message = told.at(-1) ?? "";
const heard = listen(told);
if (!heard) throw new Error('Say something: npm run why "今天好累"');

const share = (one: number | undefined) => (one ?? 0).toFixed(2);
const print = (line: string) => process.stdout.write(`${line}\n`);

const stake = hearStake(told, hearBesides);
const wish = hearRequest(message);
print(`Danger ${share(stake.help)}, a matter for a doctor ${share(stake.doctor)}`);
print(`Health: ${readHealthMatter(message) ?? "nothing"}`);
print(`Wish: ${wish ? `${wish.label} ${share(wish.sureness)}` : "none"}`);
print(`To who wants only company she says: ${keepCompany(told, [])}\n`);
const kinds = SAID_KINDS.map((kind, at) => ({ kind, is: heard.moment.heard.shares[at] ?? 0 }));
const likeliest = kinds.toSorted((one, other) => other.is - one.is).slice(0, 3);
print(`Hears: ${likeliest.map(({ kind, is }) => `${kind} ${share(is)}`).join(", ")}`);
const worthOf = weighAll(heard);
const answers = [...findLikely(heard)].flatMap((name) =>
  answerOf(name).says.map((text) => ({ name, text, worth: worthOf(name, text) })),
);
print("\nWhat she might say, by its worth (how likely and how welcome that answer is):");
for (const { name, text, worth } of answers.toSorted((one, other) => other.worth - one.worth).slice(0, MOST))
  print(
    `  ${worth.toFixed(2)}  ${text}  ${name} (${share(heard.shares.get(name))}, ${share(heard.welcome.get(name))})`,
  );

const lines = readFileSync(LIST, "utf8").trim().split("\n");
const own = new Set(piecesOfWords(plainText(message)));
const counts = new Map<string, number>();
const pieces = lines.map((line) => new Set(piecesOfWords(line.split("\t")[1] ?? "")));
for (const said of pieces)
  for (const piece of said) if (own.has(piece)) counts.set(piece, (counts.get(piece) ?? 0) + 1);
const likeness = (said: ReadonlySet<string>) =>
  [...own].reduce((sum, piece) => sum + (said.has(piece) ? Math.log(lines.length / counts.get(piece)!) : 0), 0) /
  Math.sqrt(said.size);
const nearest = pieces
  .map((said, at) => ({ at, like: likeness(said) }))
  .toSorted((one, other) => other.like - one.like);
print(`\nThe nearest lines of ${LIST}:`);
for (const { at } of nearest.slice(0, MOST)) {
  const [kind, sentence, , set, fitting, back, , judged] = lines[at]!.split("\t");
  print(
    `  ${at + 1}  ${sentence}  [${kind}, set ${set}]  ${back === "?" ? "(fates)" : fitting} ${(judged ?? "").slice(0, 90)}`,
  );
}
