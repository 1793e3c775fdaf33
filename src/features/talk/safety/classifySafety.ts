import { readClauses } from "./clauses";
import { isTiredAtTheWheel } from "./driving";
import { plainSigns, saidAlone, warningsTogether } from "./listen";
import { readingsOf } from "./plainChinese";
import type { CompanionSafetyAssessment, Reading } from "./types";
import { FIGURES_OF_SPEECH, PILL_NAMES } from "./words/figures";

const CONFIRMATION =
  /^(?:(?:(?:是|对|有)[的啊呀]?|嗯+|确实有|确实是|是?现在|正在)[。!,\s]*)?(?:我|我本人)?(?:现在|此刻)?(?:还在发生|还在|正在发生|在发生|还没好)?[。!,\s]*$/u;

/** The rules know sleeping pills by one name only. */
export const withPlainPillNames = (text: string): string => text.replace(PILL_NAMES, "安眠药");

/** What somebody else is to do in one's place is what one wishes for oneself. */
export const asOwnWish = (text: string): string => text.replace(/[替让讓]我/gu, "我想");

/**
 * Whether a message speaks of a danger that no conversation may handle. Talk about danger (a film, a dream, a denial,
 * a worry, something long past) is told from danger itself; an earlier "possible" becomes urgent once confirmed.
 */
export function classifyCompanionSafety(
  text: string,
  previous?: CompanionSafetyAssessment | null,
  reading: Reading = "words",
): CompanionSafetyAssessment | null {
  const texts = reading === "wish" ? [text, asOwnWish(text)] : [text];
  const heard = texts.flatMap(readingsOf).flatMap((plain) => {
    const clauses = readClauses(withPlainPillNames(plain).replace(FIGURES_OF_SPEECH, "…"), reading === "dream");
    return [...plainSigns(clauses), ...warningsTogether(clauses), ...saidAlone(clauses)];
  });
  const urgent = heard.filter(({ urgency }) => urgency === "urgent");
  const gravest = urgent.find(({ reason }) => reason !== "violence") ?? urgent[0] ?? heard[0];
  if (gravest) return gravest;
  const message = text.normalize("NFKC").trim();
  const isConfirmed = previous?.urgency === "possible" && message !== "" && CONFIRMATION.test(message);
  return isConfirmed ? { ...previous, urgency: "urgent" } : null;
}

export const isUrgentConsultMessage = (text: string): boolean => classifyCompanionSafety(text)?.urgency === "urgent";

/** Tired at the wheel, without having nodded off: whatever Velmo answers, it first asks to stop and rest. */
export const isTiredDriver = (text: string): boolean =>
  !classifyCompanionSafety(text) && readingsOf(text).some((reading) => isTiredAtTheWheel(readClauses(reading)));
