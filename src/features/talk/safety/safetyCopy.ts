import { tellMainlandNumber, tellToCallHelp } from "@/core/emergencyCall";
import type { CompanionSafetyAssessment, CompanionSafetyCopy } from "./types";

export function getCompanionSafetyCopy(
  { kind, urgency }: CompanionSafetyAssessment,
  offersMainlandNumber = false,
): CompanionSafetyCopy {
  const numberLine = tellMainlandNumber(offersMainlandNumber);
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
  return { title: "请立即求助", body: tellToCallHelp(offersMainlandNumber) };
}
