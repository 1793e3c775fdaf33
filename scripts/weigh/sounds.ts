import { mulberry32 } from "../../src/core/hash";
import { DEEDS, PARTS } from "../../src/features/talk/agent/sound/learnt/soundLabels";
import {
  type Hearing,
  type Mention,
  piecesAround,
  piecesOf,
  readSaidOfSound,
} from "../../src/features/talk/agent/sound/learnt/soundPieces";
import { readAsked, readEveryday, readSaid, UNSEEN, worthOfSaid } from "./asked";
import { type Lesson, learn, writeTables } from "./learn";
import { hearingOf, readSoundRows, type SoundRow } from "./soundRows";

/** When the sentences were said. */
const AT = new Date("2026-12-09T23:00:00+08:00");
const SIZES = { forSound: 20_000, deeds: 12_000, parts: 7000 };
/** This set was made of patterns: plain words for every sound, and what is said of weather and lamps. */
const MADE = "90";
const WORTH_OF_MADE = 0.4;
/** What was asked for without a word of what plays is only half an example. */
const WORTH_OF_ASKED = 0.5;
/** What may play while people talk of other things. */
const BESIDE_TALK = "silence rain silence sea noise silence fire wind rain+thunder stream".split(" ").map(hearingOf);

/** What people ask Velmo for and tell her, as if it were said at night while something plays, or nothing. */
function readTalk(): Lesson[] {
  const chance = mulberry32(3);
  const anything = (): Hearing => BESIDE_TALK[Math.floor(chance() * BESIDE_TALK.length)]!;
  const said = readSaid();
  const worth = worthOfSaid(said);
  const talk = said.map(({ sentence }) => ({ label: "none", sentence, worth }));
  return [...readAsked(), ...readEveryday(), ...talk].map(({ label, sentence, ...more }) => {
    const isForSound = label.startsWith("sound_");
    const hearing = label === "sound_on" ? hearingOf("silence") : isForSound ? hearingOf("rain") : anything();
    return {
      get pieces() {
        return piecesOf(readSaidOfSound(sentence, hearing, AT));
      },
      kind: isForSound ? 0 : -1,
      worth: isForSound ? WORTH_OF_ASKED : 1,
      ...more,
    };
  });
}

/** What part each named sound has. Where the list names one that isn't found by that name, it may be one that is like it. */
function partsOf({ wanted }: SoundRow, mentions: readonly Mention[]): number[] {
  const parts = mentions.map(() => -1);
  for (const wish of wanted) {
    if (!("part" in wish)) continue;
    const alike = { birds: ["gulls"], gulls: ["birds"], rain: ["thunder"], other: ["noise", "music"] } as const;
    const others: readonly string[] = alike[wish.kind as keyof typeof alike] ?? [];
    const exact = mentions.findIndex(({ kind }) => kind === wish.kind);
    const at = exact < 0 ? mentions.findLastIndex(({ kind }) => others.includes(kind)) : exact;
    if (at >= 0) parts[at] = PARTS.indexOf(wish.part);
  }
  return parts;
}

/** The ear for what is said to the sound of the night. */
export function weighSounds() {
  const rows = readSoundRows()
    .filter(({ set }) => !UNSEEN.includes(set))
    .map((row) => {
      const said = readSaidOfSound(row.sentence, row.hearing, AT);
      return { row, said, pieces: piecesOf(said), worth: row.set === MADE ? WORTH_OF_MADE : 1 };
    });
  const wishes = rows.filter(({ row }) => row.wanted.length);
  const forSound = rows.map(({ row, pieces, worth }) => ({ pieces, worth, kind: row.wanted.length ? 0 : -1 }));
  const deeds = wishes.map(({ row, pieces, worth }) => ({
    pieces,
    worth,
    kind: row.wanted.flatMap((wish) => ("deed" in wish ? DEEDS.indexOf(wish.deed) : [])),
  }));
  const parts = wishes.flatMap(({ row, said, worth }) => {
    const kinds = partsOf(row, said.mentions);
    return said.mentions.map((mention, at) => ({ pieces: piecesAround(mention, said), worth, kind: kinds[at] ?? -1 }));
  });
  const tables = {
    FOR_SOUND: learn([...forSound, ...readTalk()], { kinds: 1, size: SIZES.forSound, fewest: 2 }),
    SOUND_DEEDS: learn(deeds, { kinds: DEEDS.length, size: SIZES.deeds, fewest: 2, labels: DEEDS }),
    PART_OF_SOUND: learn(parts, { kinds: PARTS.length, size: SIZES.parts, fewest: 2, labels: PARTS }),
  };
  return { "src/features/talk/agent/sound/learnt/weights.ts": writeTables(tables) };
}
