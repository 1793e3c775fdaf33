import { readFileSync } from "node:fs";
import type { Deed, Part } from "../../src/features/talk/agent/sound/learnt/soundLabels";
import type { Hearing, SoundKind } from "../../src/features/talk/agent/sound/learnt/soundPieces";

const KNOWN: Readonly<Record<Exclude<SoundKind, "other">, readonly string[]>> = {
  rain: ["rain"],
  thunder: ["thunder"],
  sea: ["sea"],
  stream: ["stream", "lake", "river"],
  waterfall: ["waterfall"],
  wind: ["wind"],
  forest: ["forest"],
  birds: ["birds"],
  gulls: ["gulls", "seagulls"],
  fire: ["fire"],
  insects: ["crickets", "cicadas", "katydid"],
  // What only sounds like a noise is played by one.
  noise: [
    ["noise", "fan", "hand fan", "hair dryer", "hairdryer", "air conditioner", "washing machine", "vacuum cleaner"],
    ["airplane", "airplane cabin", "range hood", "refrigerator", "radio static"],
  ].flat(),
  music: ["music", "lullaby", "folk song"],
};
/** A sound in the list's English; "other" for one that the app hasn't got. */
const kindCalled = (name: string): SoundKind =>
  (Object.entries(KNOWN).find(([, names]) => names.includes(name))?.[0] ?? "other") as SoundKind;

const DEEDS: Readonly<Record<string, Deed>> = {
  "until asleep": "untilAsleep",
  "all night": "allNight",
  "go on": "goOn",
  "no sound": "silence",
  ask: "tell",
};
const PARTS: Readonly<Record<string, Part>> = { without: "remove", play: "play", add: "add", only: "only" };

/** One thing that somebody wants; "talk" and "else" are nothing of the sound. */
export type Wanted = { part: Part; kind: SoundKind } | { deed: Deed; minutes: number };

function readWanted(words: string): Wanted | null {
  const [first = "", ...rest] = words.split(" ");
  const part = rest.length ? PARTS[first] : undefined;
  if (part) return { part, kind: kindCalled(rest.join(" ")) };
  if (words === "talk" || words === "else") return null;
  const deed = first === "timer" ? first : (DEEDS[words] ?? (words as Deed));
  return { deed, minutes: first === "timer" ? Number(rest[0]) : 0 };
}

export interface SoundRow {
  /** What is heard, in the list's words. */
  plays: string;
  hearing: Hearing;
  sentence: string;
  wants: string;
  wanted: readonly Wanted[];
  set: string;
}

/** What is heard while something is said: "rain+thunder", or "silence". */
export function hearingOf(plays: string): Hearing {
  const sounds = plays === "silence" ? [] : plays.split("+").map((name) => kindCalled(name.trim()));
  // Nobody hears a waterfall without its water.
  return { isOn: sounds.length > 0, sounds: sounds.includes("waterfall") ? [...sounds, "stream"] : sounds };
}

/** What people say to the sound at night, or to the silence, and what they want of it. */
export const readSoundRows = (): SoundRow[] =>
  readFileSync(new URL("../../src/features/talk/agent/sound/learnt/sounds.tsv", import.meta.url), "utf8")
    .trim()
    .split("\n")
    .slice(1)
    .map((line) => {
      const [plays = "", sentence = "", wants = "", set = ""] = line.split("\t");
      const wanted = wants.split("; ").flatMap((words) => readWanted(words) ?? []);
      return { plays, hearing: hearingOf(plays), sentence, wants, wanted, set };
    });
