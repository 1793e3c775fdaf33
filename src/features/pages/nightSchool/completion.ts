import { withTimeLimit } from "@/core/async";
import { eveningDay } from "@/core/days";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { SleepRecord } from "@/features/nights/sleep/types";
import type {
  Ep6SessionMeta,
  NightSchoolEpisode,
  NightSchoolSession,
  NightSchoolState,
  Prophecy,
} from "@/features/play/nightSchool/classTypes";
import { shiftAttendanceDots, todayDotIndex } from "@/features/play/nightSchool/lessons/classmates";
import {
  curriculumEnablesProphecy,
  isSeasonFinale,
  seasonEpisodeLabel,
} from "@/features/play/nightSchool/lessons/curriculum";
import {
  buildProphecy,
  buildVerificationProphecy,
  computeProphetLevel,
  findPendingReveal,
  formatProphecyRevealLine,
  revealProphecy,
  tryAwardProphetKeepsake,
} from "@/features/play/nightSchool/lessons/prophecies";
import { measuredValue } from "@/features/play/nightSchool/measures";
import { postNightSchoolCheckIn } from "@/features/play/nightSchool/store/client";
import {
  isTonightCompleted,
  loadNightSchoolState,
  nightSchoolState,
  takeNightSchoolPunctualOpen,
} from "@/features/play/nightSchool/store/state";
import { buildTonightEpisodeSync } from "@/features/play/nightSchool/store/tonight";
import { NIGHT_SCHOOL_GRADUATION_BONUS, tonightNightDate } from "@/features/play/nightSchool/switches";
import { isPracticeCard } from "@/features/play/nightSchool/trend/diagnosis";
import { claimTask, submitTaskEvidence } from "@/features/play/tasks";
import { currentWeekKey } from "@/features/play/tasks/runtimeRules";
import { earnEnergy } from "@/features/user/energy/energyAccount";
import type { SleepPersona } from "@/features/user/profile/types";
import { concernOf, meet, seat } from "./deskmate";

export { classmateAttendedToday, classmateAttendedTodayAsync } from "./deskmate";

const TASK = "night_school_complete";
/** How long a reward may take: longer nobody waits for it in bed. */
const PAY_MS = 6000;

/** Has somebody sit beside the user, and pays what an earlier class still waits for. */
export async function ensureClassmate(
  persona: Pick<SleepPersona, "mainConcern"> | null,
  userSeed = "default",
): Promise<NightSchoolState> {
  const scope = captureMemoryScope();
  await loadNightSchoolState();
  if (!isMemoryScopeCurrent(scope)) return nightSchoolState.get();
  payWaiting();
  await nightSchoolState.change((state) => {
    const classmate = seat(state.classmate, concernOf(persona));
    return classmate === state.classmate ? state : { ...state, classmate };
  });
  if (isMemoryScopeCurrent(scope)) await meet(nightSchoolState.get().classmate, 0, false, userSeed);
  return nightSchoolState.get();
}

export interface ClassCompletion {
  persona: SleepPersona | null;
  recentRecords: readonly SleepRecord[];
  lastNightScore?: number | undefined;
  /** The episode as it was played: after midnight another one would be written. */
  episode?: NightSchoolEpisode;
  wallNote?: string | undefined;
  ep6SessionMeta?: Ep6SessionMeta | undefined;
}

export interface CompletedClass {
  energyEarned: number;
  graduationBonus: number;
  prophecyCreated: boolean;
  prophetLevel: number;
}

/** What Velmo says of the coming morning. */
function foretell({ persona, lastNightScore = 0 }: ClassCompletion, episode: NightSchoolEpisode): Prophecy | null {
  const { season, episodeIndex, prophecy } = episode;
  const { verificationMetric, linkedDiagnosisCardId: id, condition, line = "" } = prophecy ?? {};
  if (verificationMetric && id && !isPracticeCard({ id })) {
    return buildVerificationProphecy({ conditionText: condition || line });
  }
  const isForetold = lastNightScore > 0 && curriculumEnablesProphecy(concernOf(persona), season, episodeIndex);
  return isForetold ? buildProphecy({ baselineScore: lastNightScore }) : null;
}

const graduationOf = ({ season, episodeIndex }: NightSchoolSession) =>
  `Velmo夜校 · ${seasonEpisodeLabel({ season, episode: episodeIndex })}结业`;

/** The class whose reward was last asked for in this run of the app. */
let askedFor = "";

/** Pays for the class, and for the end of a season. Both are paid once an evening, however often they are asked for. */
async function pay(session: NightSchoolSession): Promise<number> {
  const { completedAt, graduationBonus = 0 } = session;
  askedFor = completedAt;
  const scope = captureMemoryScope();
  const graduation = { claimType: "night_school_graduation", sourceId: eveningDay(Date.parse(completedAt)) };
  const [{ success, earned }] = await Promise.all([
    claimTask(TASK),
    graduationBonus > 0 && earnEnergy(graduationBonus, graduationOf(session), graduation),
  ]);
  if (!success || !isMemoryScopeCurrent(scope)) return 0;
  await nightSchoolState.change((state) => ({
    ...state,
    sessions: state.sessions.map((known) =>
      known.completedAt === completedAt ? { ...known, energyAwarded: earned + graduationBonus } : known,
    ),
  }));
  return earned;
}

/** The app may have ended, or the network been away, before the last class was paid. */
function payWaiting(): void {
  const last = nightSchoolState.get().sessions.at(-1);
  const isOwed = last && last.energyAwarded <= (last.graduationBonus ?? 0);
  if (isOwed && last.completedAt !== askedFor) void pay(last);
}

/** The class is kept before anything is asked of the network: whoever puts the phone down now has been there. */
async function complete(input: ClassCompletion): Promise<CompletedClass> {
  const scope = captureMemoryScope();
  const isOver = () => !isMemoryScopeCurrent(scope) || isTonightCompleted(nightSchoolState.get());
  const nothingNew = () => ({
    ...{ energyEarned: 0, graduationBonus: 0, prophecyCreated: false },
    prophetLevel: nightSchoolState.get().prophetLevel,
  });
  await loadNightSchoolState();
  if (isOver()) return nothingNew();
  // The proof goes before the class is kept: one that is never used is paid later, and proves no second class.
  await submitTaskEvidence(TASK, { type: "night_school_ceremony" });
  if (isOver()) return nothingNew();

  const { persona, recentRecords, lastNightScore, wallNote, ep6SessionMeta } = input;
  const episode = input.episode ?? buildTonightEpisodeSync(persona, recentRecords, lastNightScore);
  const { season, episodeIndex } = episode;
  const prophecy = foretell(input, episode);
  const graduationBonus = isSeasonFinale(episodeIndex) ? NIGHT_SCHOOL_GRADUATION_BONUS : 0;
  const session: NightSchoolSession = {
    weekKey: currentWeekKey(),
    episodeIndex,
    season,
    nightDate: tonightNightDate(),
    completedAt: new Date().toISOString(),
    punctual: takeNightSchoolPunctualOpen(),
    ...(prophecy && { prophecyId: prophecy.id }),
    ...(ep6SessionMeta && { ep6: ep6SessionMeta }),
    ...(graduationBonus > 0 && { graduationBonus }),
    energyAwarded: graduationBonus,
  };
  await nightSchoolState.change((state) => {
    const classmate = seat(state.classmate, concernOf(persona));
    const attendanceDots = shiftAttendanceDots(classmate.attendanceDots, todayDotIndex(), true, true);
    return {
      ...state,
      classmate: { ...classmate, attendanceDots },
      sessions: [...state.sessions, session],
      prophecies: prophecy ? [...state.prophecies, prophecy] : state.prophecies,
    };
  });
  if (!isMemoryScopeCurrent(scope)) return nothingNew();
  const { classmate, prophetLevel } = nightSchoolState.get();
  const { mainConcern } = classmate;
  void postNightSchoolCheckIn({
    ...{ mainConcern, episodeIndex, nightDate: session.nightDate },
    ...(wallNote && { wallNote }),
  });
  const energyEarned = await withTimeLimit(pay(session), PAY_MS).catch(() => 0);
  return { energyEarned, graduationBonus, prophecyCreated: prophecy !== null, prophetLevel };
}

let completing: Promise<CompletedClass> | undefined;

/** Ends tonight's class, once an evening: two taps are one, and midnight begins no second one. */
export function completeNightSchoolSession(input: ClassCompletion): Promise<CompletedClass> {
  completing ??= complete(input).finally(() => {
    completing = undefined;
  });
  return completing;
}

/** Measures what was foretold for this morning by its own night, once that is known. */
export async function tryRevealPendingProphecy(): Promise<string | null> {
  const scope = captureMemoryScope();
  const [{ prophecies }] = await Promise.all([loadNightSchoolState(), loadSleepNights()]);
  const due = findPendingReveal(prophecies);
  const night = buildConsumptionSleepState().recentRecords.find(({ nightDate }) => nightDate === due?.revealDate);
  const score = night && measuredValue(night, "score");
  if (!due || score === undefined || !isMemoryScopeCurrent(scope)) return null;
  const revealed = revealProphecy(due, score);
  await nightSchoolState.change((state) => {
    const next = state.prophecies.map((prophecy) => (prophecy.id === due.id ? revealed : prophecy));
    return { ...state, prophecies: next, prophetLevel: computeProphetLevel(next) };
  });
  if (isMemoryScopeCurrent(scope)) await tryAwardProphetKeepsake(nightSchoolState.get().prophetLevel);
  return formatProphecyRevealLine(revealed);
}
