import type { CompanionSafetyAssessment, CompanionSafetyCopy } from "./types";

const MAINLAND_LOCALE = /^(?:[a-z]{2,3}(?:-[a-z]{4})?-cn(?:-.*)?|zh|zh-han[st])$/i;
const MAINLAND_TIME_ZONE = /^(?:Asia\/(?:Shanghai|Urumqi|Chongqing|Harbin)|PRC)$/i;

/** 120 reaches an ambulance only in mainland China; language and clock together tell that the phone is there. */
export function canOfferMainlandEmergencyNumber(locale: string, timeZone: string): boolean {
  return MAINLAND_LOCALE.test(locale.replaceAll("_", "-")) && MAINLAND_TIME_ZONE.test(timeZone);
}

export function getCompanionSafetyCopy(
  { kind, urgency }: CompanionSafetyAssessment,
  offersMainlandNumber = false,
): CompanionSafetyCopy {
  const numberLine = offersMainlandNumber ? "在中国大陆可拨打 120。" : "";
  if (urgency === "possible") {
    return {
      title: "先确认当下安全",
      body: `如果这种危险正在发生，请立即拨打当地急救电话，并请身边的人帮忙。${numberLine}`,
      question: "这件事现在正在发生吗？",
    };
  }
  if (kind === "psych") {
    return {
      title: "现在先联系能到场的人",
      body: `请立即拨打当地急救电话，并联系能马上到场的可信任的人，尽量不要独处。${numberLine}`,
    };
  }
  return {
    title: "请立即求助",
    body: `请立即拨打当地急救电话，也可以请身边的人帮你拨打。${numberLine}避免自行开车。`,
  };
}
