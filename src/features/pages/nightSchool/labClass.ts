/*
 * Builds tonight's sleep experiment on the device, lays it over an ordinary episode and commits it
 * with the result of the class. `buildInlineNightLabExperiment` makes the experiment,
 * `toLabEpisode` gives it the form that a class can play, and `commitTonight` stores it and then
 * reports it. The local store is written first and awaited; the report is sent without waiting.
 * The user's dream seed goes to the store, while the report carries the wall note or a fixed text.
 */
import { eveningDay } from "@/core/days";
import type { NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import { postNightLabCommit } from "@/features/play/nightSchool/lab/client";
import { buildLabSegmentScript, buildSleepExperiment } from "@/features/play/nightSchool/lab/experiments";
import { buildDeviceFacts } from "@/features/play/nightSchool/lab/sleepContext";
import { commitExperiment, saveExperiment } from "@/features/play/nightSchool/lab/store";
import type { NightLabExperiment } from "@/features/play/nightSchool/labTypes";
import type { TonightInput } from "@/features/play/nightSchool/store/tonight";
import { tonightNightDate } from "@/features/play/nightSchool/switches";
import { chosenSleepType } from "@/features/user/profile/personaStore";
import type { ClassResult } from "./stage/ClassFeed";

/**
 * Counted after unusable characters are gone, so they use up none of the 18 places.
 */
const LONGEST_NAME = 18;
const MOST_WORDS = 3;
/** The dream seed of whoever has written none. */
const DREAM_SEED = "月光、门、远处的海";

/**
 * Keeps ASCII letters, digits, underscores and hyphens, so "Anna B." gives "AnnaB". The last
 * fallback comes after the cleaning, because a name in Chinese characters is empty by then.
 */
const nameOf = ({ profile, sleepPersona }: TonightInput) =>
  (profile.nickname || sleepPersona?.nickname || "").replace(/[^\w-]/g, "").slice(0, LONGEST_NAME) || "user";

/**
 * Tonight's experiment, from the latest night or from what the user says of his sleep. It is named by its evening: after
 * midnight it shares its date with the next one.
 */
export function buildInlineNightLabExperiment(input: TonightInput): NightLabExperiment {
  const { recentRecords, sleepPersona: persona, profile } = input;
  // The last record counts as the latest night. Without one the source is "seed", the confidence
  // is low, and the user's complaint stands in for the device's facts.
  const lastRecord = recentRecords.at(-1) ?? null;
  const nightDate = tonightNightDate();
  const complaint = `当前主诉：${chosenSleepType(profile, persona) || "睡眠不稳定"}`;
  const experiment = buildSleepExperiment({
    source: lastRecord ? "device" : "seed",
    confidence: lastRecord ? "high" : "low",
    nightDate,
    persona,
    mainConcern: persona?.mainConcern ?? "onset",
    recentRecords,
    lastRecord,
    diary: null,
    recentExperiments: [],
    dataFacts: lastRecord ? buildDeviceFacts(recentRecords) : [complaint],
  });
  // Replaces the id that the builder gave. "Anna B." at 00:30 on 8 March gets
  // `lab_20260307_AnnaB`, the same as earlier that evening, so a rebuilt experiment keeps its id.
  return { ...experiment, id: `lab_${eveningDay().replaceAll("-", "")}_${nameOf(input)}` };
}

/** The evening's class as an experiment. */
export function toLabEpisode(episode: NightSchoolEpisode, experiment: NightLabExperiment): NightSchoolEpisode {
  // The order of the spreads matters: the lab's script overrides the episode, and the fields below
  // override both. Without a prescription the action from before stays.
  const { prescription, anomalyEvidence, hypothesisOptions } = experiment;
  return {
    ...episode,
    ...buildLabSegmentScript(experiment),
    ...(prescription && { action: prescription.action, actionLabel: prescription.actionLabel }),
    dataBeatFact: anomalyEvidence,
    dataBeatOptions: hypothesisOptions.map(({ label }) => label),
    nextEpisodeTease: "明早开奖 · 写入睡眠秘方书",
    source: "llm",
    nightLab: { experiment },
  };
}

/** From now on the experiment waits for its night. */
export async function commitTonight(experiment: NightLabExperiment, result: ClassResult): Promise<void> {
  const { wallNote, dreamSeedText } = result;
  const { id, nightDate, mainConcern, kind, hypothesisOptions, dataSource, confidence } = experiment;
  // Saved before it is committed, since the commit names the experiment by its id and brings only
  // the choices.
  await saveExperiment(experiment);
  // The seed is split at Chinese or Latin commas, the enumeration mark and white space, and the
  // first three words are kept. The whole line is stored beside them, so a fourth word is not
  // lost.
  await commitExperiment(id, {
    selectedHypothesisId: experiment.selectedHypothesisId,
    selectedHypothesisLabel: experiment.selectedHypothesisLabel,
    prescription: experiment.prescription,
    dreamSeedWords: dreamSeedText
      .split(/[、，,\s]+/)
      .filter(Boolean)
      .slice(0, MOST_WORDS),
    dreamSeedLine: dreamSeedText,
    emotionArchiveText: wallNote,
  });
  // Not awaited, so a slow server doesn't hold up the end of the class. The hypothesis is the
  // chosen one, else the first option, else "seed".
  void postNightLabCommit({
    experimentId: id,
    nightDate,
    mainConcern,
    experimentKind: kind,
    hypothesisId: experiment.selectedHypothesisId ?? hypothesisOptions[0]?.id ?? "seed",
    dataSource,
    confidence,
    verificationMetric: experiment.verificationMetric ?? "",
    // What the user wants to dream of stays in his own words.
    noteText: wallNote?.trim() || DREAM_SEED,
  });
}
