import { tellMainlandNumber, tellToCallHelp } from "@/core/emergencyCall";
import type { CompanionSafetyAssessment, CompanionSafetyCopy } from "./types";

const CONFIRM = { title: "先确认当下安全", question: "这件事现在正在发生吗？" };

interface Away {
  to: string;
  first: string;
  phone: string;
  number: string;
}
/** Whoever does the harm may be in the next room, and hear a call. */
const FROM_PEOPLE: Away = {
  to: "有人的地方",
  first: "去有人的地方，或先锁好门，立即",
  phone: "当地报警电话",
  number: "在中国大陆可拨打 110；不便出声，就把地址发短信到 12110。",
};
const FROM_FIRE: Away = {
  to: "安全的地方",
  first: "能出去就先出去，出不去也马上",
  phone: "当地火警电话",
  number: "在中国大陆可拨打 119。",
};

/** Where he is comes before whom he calls. */
function getAway(
  { to, first, phone, number }: Away,
  urgency: CompanionSafetyAssessment["urgency"],
  isMainland: boolean,
): CompanionSafetyCopy {
  const numberLine = isMainland ? number : "";
  return urgency === "possible"
    ? { ...CONFIRM, body: `如果这种危险正在发生，请先到${to}，并立即拨打${phone}。${numberLine}` }
    : { title: "先到安全的地方", body: `${first}拨打${phone}。${numberLine}受了伤，也请拨打急救电话。` };
}

/** `isForFirefighters`: fire, gas or water, where these come first. */
export function getCompanionSafetyCopy(
  { kind, reason, urgency, isOfOther }: CompanionSafetyAssessment,
  offersMainlandNumber = false,
  isForFirefighters = false,
): CompanionSafetyCopy {
  if (isForFirefighters) return getAway(FROM_FIRE, urgency, offersMainlandNumber);
  if (reason === "violence") return getAway(FROM_PEOPLE, urgency, offersMainlandNumber);
  const numberLine = tellMainlandNumber(offersMainlandNumber);
  if (urgency === "possible") {
    return {
      ...CONFIRM,
      body: `如果这种危险正在发生，请立即拨打当地急救电话，并请身边的人帮忙。${numberLine}`,
    };
  }
  if (isOfOther) {
    return {
      title: "先别让对方一个人待着",
      body: `请立即拨打当地急救电话，并请能马上到场的人陪着对方，把药和刀具收走。${numberLine}`,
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
