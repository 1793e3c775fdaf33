import { REQUEST_LABELS } from "../../src/features/talk/agent/requests/learnt/requestLabels";
import { readLabelled } from "./learn";

export const LEARNT = "src/features/talk/agent/requests/learnt/";
/** These sets measure the ears: nothing may be learnt from them, nor tuned by them. */
export const UNSEEN: readonly string[] = ["5", "7"];

/** What people ask Velmo for, and what only sounds like it ("none"). */
export const readAsked = (): { label: string; sentence: string; set: number }[] =>
  readLabelled(`${LEARNT}requests.tsv`, [...REQUEST_LABELS, "none"])
    .filter(({ rest: [, set = ""] }) => !UNSEEN.includes(set))
    .map(({ label, rest: [sentence = "", set] }) => ({ label, sentence, set: Number(set) }));
