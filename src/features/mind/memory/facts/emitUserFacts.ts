import { storeWatcher } from "@/core/storeRegistry";
import { LABELS } from "@/features/user/profile/personaOptions";
import { defaultProfile } from "@/features/user/profile/profileStore";
import type { UserProfile } from "@/features/user/profile/types";
import { captureMemoryScope } from "../memoryScope";
import type { UserFact, UserFactInput } from "./types";
import { upsertUserFacts } from "./userFactLedger";

/** Makes a change that other phones should get, too. It is noted first, or it could stay here when the app ends. */
export async function storeForAllPhones<T>(write: () => Promise<T>): Promise<T> {
  if ((await storeWatcher()?.willStore("user_facts")) === false) throw new Error("user_facts_not_stored");
  const result = await write();
  storeWatcher()?.stored("user_facts");
  return result;
}

/** Tells the ledger what a feature has learned of the user. Fails, and stores nothing, when one input is no fact. */
export async function emitUserFacts(inputs: readonly UserFactInput[]): Promise<UserFact[]> {
  const scope = captureMemoryScope();
  return inputs.length ? storeForAllPhones(() => upsertUserFacts(inputs, scope)) : [];
}

export async function emitUserFact(input: UserFactInput): Promise<UserFact> {
  const [fact] = await emitUserFacts([input]);
  return fact as UserFact;
}

export async function emitFactsFromProfile({ nickname, gender }: UserProfile): Promise<void> {
  const observedAt = new Date().toISOString();
  const identity = (key: string, value: string, displayText: string): UserFactInput => ({
    domain: "identity",
    key,
    stableKey: key,
    value,
    displayText,
    observedAt,
    confidence: "high",
    source: { type: "user_edit", refType: "profile", label: "个人资料" },
    isLasting: true,
  });
  const facts: UserFactInput[] = [];
  const name = nickname.trim();
  // The name that every new profile has is nobody's, and must not replace the one from the questionnaire.
  if (name && name !== defaultProfile.nickname) facts.push(identity("identity.nickname", name, `称呼：${name}`));
  if (gender && gender !== "secret") facts.push(identity("identity.gender", gender, `性别：${LABELS.gender[gender]}`));
  await emitUserFacts(facts);
}
