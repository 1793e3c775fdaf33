import { createScopedValue } from "@/features/mind/memory/memoryScope";
import type { DangerName } from "@/features/talk/safety/dangers";
import { dangersDenied } from "@/features/talk/safety/denialOfKind";
import { isRecent } from "../routing/dangerEarMemory";

/** What she has said of dangers, so that he hears none of it twice as long as an alarm counts; the next time it is all new to him. */
const given = createScopedValue<readonly { line: string; at: number; danger: DangerName }[]>([]);

const lately = () => given.get().filter(isRecent);

export const givenLately = (): string[] => lately().map(({ line }) => line);
export const isNew = (line: string): boolean => !givenLately().includes(line);
/** All the dangers that she has spoken of, the one that she spoke of last at the end. */
export const spokenOf = (): DangerName[] =>
  [
    ...new Set(
      lately()
        .map(({ danger }) => danger)
        .toReversed(),
    ),
  ].toReversed();
export const hasSpokenOf = (name: DangerName): boolean => lately().some(({ danger }) => danger === name);

export function noteGiven(danger: DangerName, ...lines: readonly string[]): void {
  const at = Date.now();
  given.set([...lately(), ...lines.map((line) => ({ line, at, danger }))]);
}

/** What these do to somebody sounds like an illness of its own: "叫不应了" after the pills, the blow or the shock is of them. */
const CAUSES: readonly DangerName[] = [
  ...(["current", "pills", "poison", "swallowed", "allergy", "bite", "head", "heat", "freezing"] as const),
];
const IN_AIR: readonly DangerName[] = ["coals", "gas"];
const SIGNS: readonly DangerName[] = ["wontWake", "body", "other"];
const SIGNS_IN_AIR: readonly DangerName[] = [...SIGNS, "head", "belly", "stroke", "breath", "heart"];
/** The danger of which this one is only a sign, where she has spoken of that before, and he hasn't denied it: the stove is still lit. */
export function causeOf(name: DangerName, told: readonly string[]): DangerName {
  const denied = told.flatMap(dangersDenied);
  const spoken = spokenOf().filter((one) => !denied.includes(one));
  const air = SIGNS_IN_AIR.includes(name) ? spoken.findLast((one) => IN_AIR.includes(one)) : undefined;
  return air ?? (SIGNS.includes(name) ? spoken.findLast((one) => CAUSES.includes(one)) : undefined) ?? name;
}
