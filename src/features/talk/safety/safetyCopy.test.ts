import { describe, expect, it } from "vitest";
import { canOfferMainlandEmergencyNumber } from "@/core/emergencyCall";
import { getCompanionSafetyCopy } from "./safetyCopy";

it.each([
  ["zh-CN", "Asia/Shanghai", true],
  ["zh_CN", "asia/urumqi", true],
  ["zh-Hans", "PRC", true],
  ["zh-Hans-CN-u-ca-chinese", "Asia/Harbin", true],
  ["en-CN", "Asia/Chongqing", true],
  ["zh-TW", "Asia/Shanghai", false],
  ["zh-Hant-HK", "Asia/Shanghai", false],
  ["zh-CN", "Asia/Hong_Kong", false],
  ["en", "Asia/Shanghai", false],
])("%s in %s: 120 offered %s", (locale, timeZone, offered) => {
  expect(canOfferMainlandEmergencyNumber(locale, timeZone)).toBe(offered);
});

describe("the safety card", () => {
  it("asks before it alarms, and names a number only where it is answered", () => {
    const unclear = getCompanionSafetyCopy({ kind: "psych", reason: "self_harm", urgency: "possible" });
    expect(unclear.question).toBe("这件事现在正在发生吗？");
    expect(unclear.body).not.toContain("120");
    const acute = getCompanionSafetyCopy({ kind: "physical", reason: "acute_symptom", urgency: "urgent" }, true);
    expect(acute).toEqual({
      title: "请立即求助",
      body: "请立即拨打当地急救电话，也可以请身边的人帮你拨打。在中国大陆可拨打 120。避免自行开车。",
    });
    const another = { kind: "psych", reason: "self_harm", urgency: "urgent", isOfOther: true } as const;
    expect(getCompanionSafetyCopy(another, true).body).toMatch(/陪着对方.*可拨打 120/);
    const attacked = { kind: "physical", reason: "violence", urgency: "urgent" } as const;
    expect(getCompanionSafetyCopy(attacked, true).body).toContain("可拨打 110");
    expect(getCompanionSafetyCopy(attacked).body).not.toContain("110");
    const burning = { kind: "physical", reason: "acute_symptom", urgency: "urgent" } as const;
    expect(getCompanionSafetyCopy(burning, true, true).body).toMatch(/火警电话.*可拨打 119/);
  });
});
