import { mulberry32 } from "../../src/core/hash";
import { readKeptFact } from "../../src/features/talk/agent/memory/keptWords";
import { AFTER_KEPT, NEXT_TO_NOTE } from "../../src/features/talk/agent/memory/learnt/matters";
import { piecesNextTo } from "../../src/features/talk/agent/memory/learnt/nextPieces";
import { AKIN, readRows } from "./afterKept";
import { readAsked, readEveryday, readSaid } from "./asked";
import { type Lesson, learn, writeTables } from "./learn";
import { readMemories } from "./memory";

const SIZE = 14_000;
const WORTH = { said: 0.8, other: 0.25, told: 0.1, forget: 0.5, undone: 2, aside: 3 };
/** In these sets a correction stands amid talk ("minus three, I pressed the wrong button"), which few others have. */
const WITH_ASIDES = ["1", "2", "3"];
/** One in so many of the other ears' sentences: all of them would take long, and say no more. */
const THINNED = 5;
/** What goes on with a note when it is told at once: "my daughter's name is Tang, she's in year three". */
const readToldOn = () =>
  readMemories()
    .filter(({ label }) => label === "remember")
    .flatMap(({ text }) => {
      const clauses = readKeptFact(text).split(/[\s，,。；;！!]+/);
      return clauses.slice(1).map((_, at) => ({
        note: clauses.slice(0, at + 1).join("，"),
        next: clauses.slice(at + 1).join(" "),
      }));
    });

/** What half a sentence does to the note that was just made, by how both fit together. */
export function weighNextToNote() {
  const rows = readRows("corrected", NEXT_TO_NOTE).map(({ label, rest: [said = "", next = "", , set = ""] }) => ({
    note: readKeptFact(said) || said,
    next,
    kind: (NEXT_TO_NOTE as readonly string[]).indexOf(label),
    worth: WITH_ASIDES.includes(set) ? WORTH.aside : label === "forget" ? WORTH.undone : 1,
  }));
  const chance = mulberry32(5);
  const anyNote = () => rows[Math.floor(chance() * rows.length)]!.note;
  const talk = (next: string, worth: number, kind = -1): Lesson => {
    const note = anyNote();
    return {
      get pieces() {
        return piecesNextTo(note, next);
      },
      kind,
      worth,
    };
  };
  const wishes = readRows("afterKept", AFTER_KEPT);
  const forget = NEXT_TO_NOTE.indexOf("forget");
  const lessons: Lesson[] = [
    ...rows.map(({ note, next, kind, worth }) => ({ pieces: piecesNextTo(note, next), kind, worth })),
    ...readToldOn().map(({ note, next }) => ({ pieces: piecesNextTo(note, next), kind: 1, worth: WORTH.told })),
    ...wishes
      .filter(({ label }) => label === "tell" || label === "restore")
      .map(({ rest: [sentence = ""] }) => talk(sentence, 1)),
    ...wishes
      .filter(({ label }) => label === "forget")
      .map(({ rest: [sentence = ""] }) => talk(sentence, WORTH.forget, forget)),
    ...readMemories()
      .filter(({ label }) => label === "recall")
      .map(({ text }) => talk(text, WORTH.said)),
    ...readSaid().map(({ sentence }) => talk(sentence, WORTH.said)),
    ...[...readAsked().filter(({ label }) => !AKIN.includes(label)), ...readEveryday()]
      .filter((_, place) => place % THINNED === 0)
      .map(({ sentence }) => talk(sentence, WORTH.other)),
  ];
  const table = learn(lessons, { kinds: NEXT_TO_NOTE.length, size: SIZE, fewest: 2 });
  return { "src/features/talk/agent/memory/learnt/nextWeights.ts": writeTables({ NEXT: table }) };
}
