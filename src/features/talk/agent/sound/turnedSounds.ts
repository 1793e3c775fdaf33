import type { Hearing, Mention, SaidOfSound } from "./learnt/soundPieces";
import type { TurnedSound } from "./soundWish";

/** "Too loud" wants it softer, and "too soft" louder. */
const COMPLAINT = /(?:太|忒|老|过于?|好|这么|那么|有数?点|偏|别)(?:(大|响|吵|高|闹)|[小轻低弱细])/u;
const SOFTER = /[小轻低细弱柔收]/u;
const LOUDER = /[大响高旺足]/u;
const STAYS = /[别不莫甭勿白][动变调改管]|保持|留着|照旧|照样|原样|就这样|(?:正|刚)好/u;
/** What is to go altogether isn't turned. */
const GOES = /不要|[去拿撤掐删轰赶撵留]|关(?![小轻低])|停|[莫甭勿]要|别放|不想听|没有|[光只单]/u;

type Way = TurnedSound["do"] | "stays";

function readWay(words: string): Way | null {
  if (STAYS.test(words)) return "stays";
  const complaint = COMPLAINT.exec(words);
  if (complaint) return complaint[1] ? "softer" : "louder";
  if (SOFTER.test(words) === LOUDER.test(words)) return null;
  return SOFTER.test(words) ? "softer" : "louder";
}

/** What its clause says of a sound, up to the next one that is named. */
function wayOf({ places }: Mention, text: string): Way | null {
  const [at = 0] = places.slice(-1);
  const [after = ""] = text.slice(at + 1).split(/[,♪♫]/u);
  return readWay(after);
}

export interface Turned {
  mention: Mention;
  wish: TurnedSound;
}

/** Who hears several sounds may want one of them softer: "the rain louder, the fire softer". Empty where all are meant, or one is to go. */
export function findTurned({ text, mentions, level }: SaidOfSound, { sounds }: Hearing): Turned[] {
  const ways = mentions.map((mention) => ({ mention, way: mention.isHeard ? wayOf(mention, text) : null }));
  const isAll = ways.every(({ way }) => way !== null);
  if (sounds.length < 2 || level !== null || !isAll || GOES.test(text.replace(STAYS, ""))) return [];
  const leavesOthers = ways.some(({ way }) => way === "stays") && { leavesOthers: true as const };
  return ways.flatMap(({ way, mention }) =>
    way === null || way === "stays" ? [] : { mention, wish: { do: way, sound: mention.sound, ...leavesOthers } },
  );
}
