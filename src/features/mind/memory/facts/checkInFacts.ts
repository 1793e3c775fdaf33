import { formatMoodLabel } from "@/features/nights/sleep/checkInOptions";
import type { SubjectiveCheckIn } from "@/features/nights/sleep/morningCheckIn";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import { emitUserFacts } from "./emitUserFacts";
import { caffeineText, emitFactsFromSleepNight, morningOf, napText } from "./nightFacts";
import type { UserFactInput } from "./types";

export async function emitFactsFromCheckIn(input: SubjectiveCheckIn, nightDate: NightDate): Promise<void> {
  const { mood, napMinutes, caffeineAfter14, tags = [] } = input;
  const fact = (
    key: string,
    value: UserFactInput["value"],
    displayText: string,
    confidence: UserFactInput["confidence"] = "high",
    suffix = "",
  ): UserFactInput => ({
    key,
    domain: "behavior",
    value,
    displayText,
    confidence,
    stableKey: `${key}@${nightDate}${suffix}`,
    observedAt: morningOf(nightDate),
    source: { type: "checkin", refType: "checkin", refId: nightDate, label: "晨间打卡" },
  });
  const stress = mood >= 1 && mood <= 4 ? 4 - mood : 1;
  const facts = [fact("behavior.stress.level", stress, `晨间感受：${formatMoodLabel(mood)}`)];
  if (napMinutes !== undefined) facts.push(fact("behavior.nap.minutes", napMinutes, napText(napMinutes)));
  if (caffeineAfter14 !== undefined)
    facts.push(fact("behavior.caffeine.after_14", caffeineAfter14, caffeineText(caffeineAfter14)));
  for (const tag of tags) facts.push(fact("behavior.attribution.tag", tag, `晨起标签：${tag}`, "medium", `:${tag}`));
  await emitUserFacts(facts);
}

/** The night's own facts come last: they know whether it was measured as well. */
export async function emitFactsFromSavedCheckIn(night: SleepNight, input: SubjectiveCheckIn): Promise<void> {
  await emitFactsFromCheckIn(input, night.nightDate);
  await emitFactsFromSleepNight(night);
}
