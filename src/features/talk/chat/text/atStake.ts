import { adviseOnHealth, careFor } from "@/features/mind/velmo/content/healthAdvice";
import { asksAny } from "@/features/mind/velmo/content/whatIsMeant";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { nameDanger } from "@/features/talk/safety/atStake";
import type { Worry } from "../routing/worry";
import { sayFirstAid, sayForPlace } from "./afterAlarm";

/** "A whole one from tonight on, all right?": no friend may say yes to it. */
const ASKED = [
  "这个我不敢替你定，先问医生。",
  "隔着手机，我不敢说行。先问过医生再定。",
  "这事得医生点头。打个电话问问，也行。",
  "我不敢乱说，医生说了才算。先别急着定。",
  "别问我，问医生。我说行，不算数。",
];
/** To who has made up his mind, or goes to sleep on it. */
const TOLD = [
  "这事我不放心，先问问医生吧。",
  "先别自己拿主意，问过医生再说。",
  "我有点担心，听医生的，别听我的。",
  "先问一声医生，我才放心。",
  "别硬撑，让医生看一眼。",
];
interface Questions {
  /** Somebody may need help at once, and nobody knows with what; mostly all is well. What he answers is heard as an answer (`askedInWords`). */
  first: readonly string[];
  /** He has been asked, and tells on. */
  later: readonly string[];
}
/** To who may want to die, and mostly is only sad or worn out. */
const TO_THE_SAD: Questions = {
  first: ["你还好吗？有什么撑不住的，跟我说。", "这会儿还好吧？心里的事，跟我说说。"],
  later: [
    "我直接问一句，你是不是想到死了？不是就说不是。",
    "我放不下心。有人能来陪你吗？撑不住就打急救电话。",
    "别一个人扛，叫个人来，撑不住就打急救电话。",
  ],
};
/** It suits who is ill, threatened, lost or beside a fire. */
const TO_ALL: Questions = {
  first: ["你那边人都没事吧？", "这会儿还好吧？跟我说说。", "没出什么事吧？", "人都好好的吧？"],
  later: [
    "真有事别等，打急救电话。",
    "不对劲别一个人扛，叫人，打急救电话。",
    "真有危险，先打急救或报警电话。",
    "要是有事，打急救电话，夜里也有人接。",
  ],
};
const ALL_FIRST = [...TO_THE_SAD.first, ...TO_ALL.first];
const ALL_THEN = [...TO_THE_SAD.later, ...TO_ALL.later];

/** What she says to who has told in several lines of something to which no friend may say yes. */
export function careForStake({ lines, needs }: Pick<Worry, "needs" | "lines">, said: readonly string[]): string {
  const told = lines.join("，");
  if (needs === "help") {
    const isAsked = [...ALL_FIRST, ...ALL_THEN].some((text) => said.includes(text));
    const { reason } = nameDanger(lines);
    const questions = reason === "self_harm" ? TO_THE_SAD : TO_ALL;
    const first = sayForPlace(lines) ?? (isAsked ? sayFirstAid(lines, reason) : null);
    return first ?? pickFresh(isAsked ? questions.later : questions.first, said);
  }
  const last = lines.at(-1) ?? "";
  const isAsked = asksAny(last);
  const careOf = (words: string) => (isAsked ? adviseOnHealth(words, said.at(-1)) : careFor(words, said));
  // Blood for two weeks comes before the pills that he spoke of earlier.
  const known = careOf(last) ?? careOf(told);
  return known && !said.includes(known) ? known : pickFresh(isAsked ? ASKED : TOLD, said);
}
