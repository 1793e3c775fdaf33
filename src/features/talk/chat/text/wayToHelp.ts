import { isInMainland } from "@/core/emergencyCall";
import { CRISIS_NUMBERS } from "@/features/mind/cbti/copy/crisisNumbers";
import { type DangerName, type Reason, reasonOf } from "@/features/talk/safety/dangers";
import { LINES_OF } from "./dangers/allDangers";
import { givenLately, noteGiven } from "./given";

const { ambulance, police, hotline } = CRISIS_NUMBERS;

export const tellToCall = (): string => (isInMainland() ? `打 ${ambulance}` : "打当地急救电话");
export const tellToCallPolice = (): string => (isInMainland() ? `打 ${police}` : "打当地报警电话");
const tellOfFire = (): string => (isInMainland() ? "打 119" : "打当地火警电话");

/** {call}, {police} and {fire} as they are called where the phone is. */
export const withNumbers = (line: string): string =>
  line
    .replace("{hotline}", hotline)
    .replaceAll("{call}", tellToCall())
    .replaceAll("{police}", tellToCallPolice())
    .replaceAll("{fire}", tellOfFire());

/** Not to be said once more to whoever has called. */
export const NAMES_HELP = /\{\w+\}/;

/** The way to help, said behind a line that doesn't name it. */
const HELP: Readonly<Record<Reason, string>> = {
  ...{ acute_symptom: "现在就{call}。", overdose: "现在就{call}。" },
  ...{ self_harm: "撑不住就{call}。", violence: "有危险就{police}。" },
};
/**
 * So often he hears it in the same words, and then every other time, unless it gets worse: the button stays in sight. Who may want to die
 * hears it each time.
 */
const OFTEN = 3;
const MAY_STAY_AWAY: readonly Reason[] = ["acute_symptom", "violence"];
export function nameHelp(line: string, danger: DangerName, reason = reasonOf(danger), isWorse = false): string {
  const help = NAMES_HELP.test(line) ? "" : (LINES_OF[danger].help ?? HELP[reason]);
  const times = givenLately().filter((given) => given === help).length;
  if (help) noteGiven(danger, help);
  const maySkip = MAY_STAY_AWAY.includes(reason) && !isWorse;
  return maySkip && times >= OFTEN && times % 2 === OFTEN % 2 ? "" : help;
}
