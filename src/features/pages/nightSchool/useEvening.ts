import { useEffect, useEffectEvent, useState } from "react";
import { withTimeLimit } from "@/core/async";
import { useSleepConsumption } from "@/features/nights/sleep/useSleepConsumption";
import type { NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import { resolveEffectiveSeasonEpisode } from "@/features/play/nightSchool/lessons/curriculum";
import {
  loadDreamAcademyEnabled,
  loadForcedNightSchoolEpisode,
  loadNightLabEnabled,
} from "@/features/play/nightSchool/preferences";
import { getChapterProgress, markNightSchoolPunctualOpen } from "@/features/play/nightSchool/store/state";
import {
  buildNightSchoolEpisodeFingerprint,
  loadTonightEpisode,
  type TonightInput,
} from "@/features/play/nightSchool/store/tonight";
import { sleepPersona } from "@/features/user/profile/personaStore";
import { userProfile } from "@/features/user/profile/profileStore";
import { ensureClassmate } from "./completion";
import { buildInlineNightLabExperiment, toLabEpisode } from "./labClass";
import { getDreamQuest } from "./quests/catalogue";
import type { DreamQuest } from "./quests/types";

/** How long the user waits at the door for a classmate: the class begins with whoever sat there last. */
const SEAT_MS = 1500;

/** What the user has come for, as it was at the door: midnight, a sync and news of his nights change nothing in it. */
export interface Evening {
  key: string;
  input: TonightInput;
  /** The user's name where nothing else tells him from others. */
  userSeed: string;
  /** How many of the last seven nights are recorded; it picks the episode. */
  chapter: number;
  episode: NightSchoolEpisode;
  /** The dream quest that takes the place of the class. */
  quest: DreamQuest | null;
}

async function prepare(input: TonightInput): Promise<Evening> {
  const { profile, sleepPersona: persona, recentRecords } = input;
  const userSeed = profile.nickname || persona?.nickname || "default";
  markNightSchoolPunctualOpen();
  await withTimeLimit(ensureClassmate(persona, userSeed), SEAT_MS).catch(() => undefined);
  const [isLab, isQuest] = await Promise.all([
    loadNightLabEnabled(),
    loadDreamAcademyEnabled(),
    loadForcedNightSchoolEpisode(),
  ]);
  const chapter = getChapterProgress(recentRecords);
  const { season, episode } = resolveEffectiveSeasonEpisode(chapter);
  const written = await loadTonightEpisode(input);
  const experiment = isLab ? buildInlineNightLabExperiment(input) : null;
  return {
    key: `${buildNightSchoolEpisodeFingerprint(input, episode)}:${experiment?.id ?? "school"}`,
    input,
    userSeed,
    chapter,
    episode: experiment ? toLabEpisode(written, experiment) : written,
    quest: isQuest ? getDreamQuest(season, episode) : null,
  };
}

/** Makes the evening ready at each opening. */
export function useEvening(visible: boolean): Evening | null {
  const { lastNight, recentRecords, analysisRecentNights: recentNights, ready } = useSleepConsumption(visible);
  const [evening, setEvening] = useState<Evening | null>(null);
  const open = useEffectEvent(async () => {
    const nights = { lastNight, recentRecords, recentNights };
    const [profile, persona] = await Promise.all([userProfile.load(), sleepPersona.load()]);
    return prepare({ profile, sleepPersona: persona, ...nights });
  });
  useEffect(() => {
    if (!visible || !ready) return;
    let isHere = true;
    void open().then((next) => isHere && setEvening(next));
    return () => {
      isHere = false;
      setEvening(null);
    };
  }, [visible, ready]);
  return evening;
}
