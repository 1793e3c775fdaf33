import { expect, it, vi } from "vitest";
import { beginAccountDataReset } from "@/core/accountReset";
import { kv } from "@/platform/kv";
import { personaFacts, registerFactLedger } from "./personaFacts";
import { createEmptyPersona, getClosingLine, getPersonaSummary, isPersonaComplete } from "./personaOptions";
import { buildPersonaSystemPrompt, buildVelmoSystemPrompt } from "./personaPrompt";
import {
  hasCompletedQuestionnaire,
  loadSleepPersona,
  markQuestionnaireSkipped,
  mustAskWhoTheUserIs,
  saveSleepPersona,
} from "./personaStore";
import { defaultProfile, loadUserProfile, mergeAuthProfileIntoLocal, saveUserProfile } from "./profileStore";
import { getCrpUserInfoFromProfile } from "./ringUserInfo";
import type { SleepPersona } from "./types";

const empty = createEmptyPersona();
const done: SleepPersona = { ...empty, nickname: " 小夜 ", gender: "male", completedAt: "2026-05-01T00:00:00.000Z" };

it("takes the account's name and picture over, and leaves the picture when the account names none", async () => {
  await mergeAuthProfileIntoLocal({ nickname: "  ", avatarUrl: "//x.cn/a.png" });
  expect(await loadUserProfile()).toMatchObject({ nickname: "Velmo用户", avatarUri: "https://x.cn/a.png" });
  await mergeAuthProfileIntoLocal({ nickname: "小夜" });
  expect(await loadUserProfile()).toMatchObject({ nickname: "小夜", avatarUri: "https://x.cn/a.png" });
  await mergeAuthProfileIntoLocal({ avatarUrl: "" });
  expect(await loadUserProfile()).not.toHaveProperty("avatarUri");
});

it("writes nothing for an account that is being removed", async () => {
  const before = await kv.getItem("@velmo_user_profile");
  const release = beginAccountDataReset();
  await saveUserProfile({ ...defaultProfile, nickname: "late" });
  release();
  expect(await kv.getItem("@velmo_user_profile")).toBe(before);
});

it.each([
  [{}, { height: 170, gender: 0, stepsLength: 70 }],
  [
    { gender: "male", height: 180 },
    { gender: 1, stepsLength: 75 },
  ],
  [
    { height: 300, stepsLength: 10 },
    { height: 250, stepsLength: 30 },
  ],
] as const)("tells a ring of its wearer: %o", (fields, expected) => {
  expect(getCrpUserInfoFromProfile({ ...defaultProfile, ...fields })).toMatchObject(expected);
});

it("asks again after a postponed questionnaire, but not after a completed one", async () => {
  const ledger = vi.fn(async () => {});
  registerFactLedger(ledger);
  await markQuestionnaireSkipped();
  let postponed = await loadSleepPersona();
  const asksAt = (time: string) => {
    vi.useFakeTimers({ now: new Date(`2026-05-02T${time}`) });
    return [null, postponed].map(mustAskWhoTheUserIs);
  };
  expect([asksAt("21:30"), asksAt("02:40")]).toEqual([
    [true, true],
    [true, false],
  ]);
  for (const more of ["second", "third"]) {
    expect(asksAt("21:30"), more).toEqual([true, true]);
    await markQuestionnaireSkipped();
    postponed = await loadSleepPersona();
  }
  expect(asksAt("21:30")).toEqual([true, false]);
  vi.useRealTimers();
  // What nobody answered is no fact.
  expect(ledger).not.toHaveBeenCalled();
  await saveSleepPersona(done);
  expect(ledger).toHaveBeenCalledExactlyOnceWith(personaFacts(done));
  await markQuestionnaireSkipped();
  expect(hasCompletedQuestionnaire(await loadSleepPersona())).toBe(true);
});

it("tells the memory what was answered, and nothing that is kept private", () => {
  const lines = (persona: SleepPersona) => personaFacts(persona).map(({ key, value }) => `${key}=${value}`);
  const common = [
    "concern.main=脑子停不下来",
    "concern.bedtime_mood=相对平静",
    "concern.sleep_type=浅睡易醒型",
    "preference.companion.style=comfort",
    "preference.personality.tone=gentle",
  ];
  expect(lines(empty)).toEqual(common);
  expect(lines(done)).toEqual([...common, "identity.nickname=小夜", "identity.gender=male"]);
  expect(personaFacts(done).at(-1)).toMatchObject({
    domain: "identity",
    displayText: "性别：男生",
    observedAt: done.completedAt,
  });
});

it("speaks of the user in the prompt only after the questionnaire, and guesses nothing", () => {
  const secret = "- 用户已对部分个人信息选择保密，不要猜测、追问或暗示。";
  const section = buildPersonaSystemPrompt(done);
  expect(section).toContain("性别：男生\n\n## 说话调整");
  expect(section.endsWith(secret)).toBe(true);
  expect(buildPersonaSystemPrompt({ ...done, ageRange: "25_34" })).not.toContain(secret);
  expect(buildVelmoSystemPrompt("底", done)).toBe(`底\n\n${section}`);
  expect(buildVelmoSystemPrompt("底", { ...done, completedAt: undefined })).toBe("底");
  expect([isPersonaComplete(empty), isPersonaComplete(done)]).toEqual([false, true]);
  expect(getPersonaSummary(empty)).toBe("浅睡易醒 · 温柔细腻");
  expect(getClosingLine({ ...empty, companionStyle: "guide" })).toContain("白天我会偷偷看你一眼");
});
