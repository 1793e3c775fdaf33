/*
 * Gathers from stores, sleep data and the class modules what the home card shows. Stored and live
 * values give the phase, the chapter and the marks at each render, while three effects fetch the
 * episode, the presence of classmates and the lab's line. These effects wait until the card is
 * visible and the sleep data is ready. The episode alone decides whether there is a card; presence
 * and the lab's line may come later and have fallbacks until then. The effect events read the
 * latest values without making them reasons to run again.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { useStored } from "@/core/useStored";
import { useSleepConsumption } from "@/features/nights/sleep/useSleepConsumption";
import type { NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import { formatExperimentResultLine, revealDueNightLabExperiments } from "@/features/play/nightSchool/lab/reveal";
import { getTonightExperiment, loadNightLabState } from "@/features/play/nightSchool/lab/store";
import { resolveNightSchoolPhase } from "@/features/play/nightSchool/lessons/phase";
import { resolveNightSchoolCardProphecyLine } from "@/features/play/nightSchool/lessons/prophecies";
import {
  getForcedNightSchoolEpisodeSync,
  isDreamAcademyEnabledSync,
  isNightLabEnabledSync,
  isNightSchoolDebugAlwaysOpenSync,
  loadNightLabEnabled,
} from "@/features/play/nightSchool/preferences";
import {
  type ClassmatePresenceResult,
  formatPresenceMeta,
  resolveClassmatePresence,
} from "@/features/play/nightSchool/store/presence";
import {
  getChapterProgress,
  getTonightSession,
  isTonightCompleted,
  nightSchoolState,
} from "@/features/play/nightSchool/store/state";
import { loadTonightEpisode } from "@/features/play/nightSchool/store/tonight";
import { tonightNightDate } from "@/features/play/nightSchool/switches";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { sleepPersona } from "@/features/user/profile/personaStore";
import { userProfile } from "@/features/user/profile/profileStore";
import { useLive } from "@/ui";
import { ensureClassmate } from "../completion";
import type { CardStanding } from "./cardTexts";

/** So often the card asks who has come to class. */
const TICK_MS = 30_000;

/** How the evening's class stands; null until it is known. */
export function useCard(visible: boolean) {
  const profile = useStored(userProfile);
  const persona = useStored(sleepPersona);
  const state = useStored(nightSchoolState);
  const sleep = useSleepConsumption(visible);
  const { lastNight, recentRecords, analysisRecentNights: recentNights, ready } = sleep;
  const [episode, setEpisode] = useState<NightSchoolEpisode | null>(null);
  const [presence, setPresence] = useState<ClassmatePresenceResult | null>(null);
  const [labLine, setLabLine] = useState<string>();
  const isQuest = useLive(isDreamAcademyEnabledSync);
  const isLab = useLive(isNightLabEnabledSync);
  const isAlwaysOpen = useLive(isNightSchoolDebugAlwaysOpenSync);
  const forced = useLive(getForcedNightSchoolEpisodeSync);
  const chapter = useLive(() => getChapterProgress(recentRecords));
  const { prophecies, prophetLevel } = state;
  const phase = useLive(() =>
    resolveNightSchoolPhase({ completedTonight: isTonightCompleted(state), chapterProgress: chapter, prophecies }),
  );
  // The comparison turns a missing session into `false`, the one value that the filter of the
  // marks takes out.
  const isPunctual = useLive(() => getTonightSession(state)?.punctual === true);
  // While the plan holds back the sleep score, the prophecy's line is held back with it.
  const prophecyLine = useLive(() =>
    planBlocksNow("sleepScorePrimary")
      ? null
      : resolveNightSchoolCardProphecyLine({ prophecies, tonightProphecyId: getTonightSession(state)?.prophecyId }),
  );
  // An empty nickname falls through to the next source, as `||` is used and not `??`.
  const userSeed = profile.nickname || persona?.nickname || "default";

  // Takes the profile and the nights as they are when it is called; a later change of these alone
  // loads no new episode.
  const load = useEffectEvent(() =>
    loadTonightEpisode({ profile, sleepPersona: persona, lastNight, recentNights, recentRecords }),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: another chapter or a chosen episode is another class
  useEffect(() => {
    if (!visible || !ready) return;
    let isCurrent = true;
    // The answer of an overtaken load is dropped, or a slow older one could replace the newer
    // episode. Until the new one arrives the former stays on the card.
    void load().then((next) => isCurrent && setEpisode(next));
    return () => {
      isCurrent = false;
    };
  }, [visible, ready, chapter, forced]);

  const ask = useEffectEvent(async (isFirst: boolean) => {
    // The first asking makes sure that there is a classmate and goes on with the state this
    // returns. Later ones read the store at that moment.
    const known = isFirst ? await ensureClassmate(persona, userSeed) : nightSchoolState.get();
    setPresence(
      await resolveClassmatePresence({
        concern: known.classmate.mainConcern,
        classmate: known.classmate,
        episodeIndex: chapter,
        userCompleted: isTonightCompleted(known),
        nightDate: tonightNightDate(),
        userSeed,
      }),
    );
  });
  // Asks at once and then every 30 seconds. Hiding the card clears the timer; a changed chapter or
  // name waits for the next tick.
  useEffect(() => {
    if (!visible || !ready) return;
    void ask(true);
    const timer = setInterval(() => void ask(false), TICK_MS);
    return () => clearInterval(timer);
  }, [visible, ready]);

  const lookIntoLab = useEffectEvent(async () => {
    if (!(await loadNightLabEnabled())) return;
    // Due experiments are revealed before tonight's is read. If several are due, the line tells
    // the first, and a result takes precedence over how tonight's experiment stands.
    const [revealed] = await revealDueNightLabExperiments(sleep.allRecords);
    const tonight = getTonightExperiment(await loadNightLabState());
    const standing =
      tonight?.status === "committed"
        ? "昨晚实验已进入夜间观测，明早回来开奖。"
        : "今晚的Velmo实验室已开启：种一个变量，明早开奖。";
    setLabLine(revealed ? formatExperimentResultLine(revealed) : standing);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a class that has ended changes what the lab says
  useEffect(() => {
    if (visible && ready) void lookIntoLab();
  }, [visible, ready, phase]);

  if (!episode) return null;
  // Spreading `false` or `undefined` adds no key, so without a lab line `headingOf` falls back to
  // the episode's own text.
  const standing: CardStanding = { phase, episode, isQuest, isLab, isAlwaysOpen, ...(isLab && labLine && { labLine }) };
  // Before the first answer on presence all of these are undefined, and the progress of 0 keeps
  // the squad's bar off the card.
  const { mode, classmate, attendedTonight, squadPoolProgress = 0 } = presence ?? {};
  return {
    standing,
    chapter,
    persona,
    recentRecords,
    prophecyLine,
    presenceLine: presence && formatPresenceMeta(presence),
    mateLine: classmate?.alias && `${classmate.avatar} ${classmate.alias}${attendedTonight ? " ✓ 已到课" : ""}`,
    squadPoolProgress,
    marks: [
      mode === "api" && "匿名班聚合",
      mode === "squad" && "小队聚合",
      episode.source === "llm" && !isQuest && "Velmo润色",
      prophetLevel > 0 && `预言家 ${prophetLevel} 级`,
      isPunctual && phase === "completed_tonight" && "准时到课 ✓",
    ].filter((mark) => mark !== false),
  };
}
