/*
 * Decides who sits beside the user tonight and whether that classmate has come.
 * `resolveClassmatePresence` loads the stored wish and the permission to meet others, then the
 * squad if it may be needed, and lets `resolveEffectivePresenceMode` pick the source. From there
 * one of three branches builds the result: from the squad's first member, from the server's
 * cohort, or from a simulation, which also takes over when the other two can't be used. Attendance
 * in the squad is computed from a hash, so it needs no storage.
 */
import { bareTexts } from "@/core/bareTexts";
import { hash31 } from "@/core/hash";
import { splitAvatarFields } from "@/core/mediaAddress";
import { asOneOf } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { loadSleepSquad } from "@/features/play/social/squad/squadStore";
import type { SleepSquad } from "@/features/play/social/squad/types";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import type { MainConcern } from "@/features/user/profile/types";
import { kv } from "@/platform/kv";
import { mayMeetClassmates } from "../classServer";
import type { Classmate, ClassmateSource } from "../classTypes";
import { createClassmate, simulateClassmateAttendedToday } from "../lessons/classmates";
import { fetchNightSchoolCohort, type NightSchoolCohort } from "./client";

const LABELS = { auto: "自动（A/B）", simulated: "演示陪读", squad: "本地小队演示", api: "真实在线" } as const;
/** How the user wants to meet his classmate. */
export type ClassmatePresenceMode = keyof typeof LABELS;
const MODES = Object.keys(LABELS) as ClassmatePresenceMode[];

export interface PresenceRequest {
  concern: MainConcern;
  classmate: Classmate;
  episodeIndex: number;
  userCompleted: boolean;
  nightDate: string;
  /** The user's nickname. */
  userSeed: string;
}

export interface ClassmatePresenceResult {
  mode: ClassmateSource;
  classmate: Classmate;
  attendedTonight: boolean;
  onlineTonight?: number;
  squadPoolProgress?: number;
  squadLabel?: string;
}

const preference = createStoredState<ClassmatePresenceMode | null>({
  key: "@velmo_night_school_presence_mode",
  storage: bareTexts(kv),
  follows: "account",
  empty: () => null,
  decode: (stored) => asOneOf(stored, MODES) ?? null,
  showsEarly: true,
});

/**
 * Null means that the user hasn't chosen. The default is then worked out at each load and not
 * stored, so it follows the API being switched on or off.
 */
export const loadClassmatePresenceMode = async (): Promise<ClassmatePresenceMode> =>
  (await preference.load()) ?? (isApiEnabled() ? "api" : "auto");
export const setClassmatePresenceMode = (mode: ClassmatePresenceMode): Promise<boolean> =>
  preference.change(() => mode);
export const presenceModeLabel = (mode: string): string => LABELS[mode as ClassmatePresenceMode] ?? mode;

/**
 * The hash ties the bucket to the nickname: the same name lands in the same half each time, and a
 * new name may change it.
 */
export const abBucketForUser = (userSeed: string): "squad" | "simulated" =>
  hash31(`ns_ab:${userSeed}`) % 2 ? "squad" : "simulated";

export function resolveEffectivePresenceMode(
  mode: ClassmatePresenceMode,
  userSeed: string,
  squadMatches: boolean,
): ClassmateSource {
  if (mode === "simulated") return "simulated";
  // With the API on, the bucket plays no part for `auto`. Without it, `api` falls back to the
  // squad and `auto` does so only for the bucket "squad"; both still need a squad with the same
  // concern.
  if ((mode === "api" || mode === "auto") && isApiEnabled()) return "api";
  const wantsSquad = mode === "squad" || mode === "api" || abBucketForUser(userSeed) === "squad";
  return wantsSquad && squadMatches ? "squad" : "simulated";
}

type Circle = Pick<SleepSquad, "id" | "members" | "anonCheckIns" | "userCheckInDates">;
const firstMember = ({ members }: Circle) => members[0];

/** The livelier the circle, the surer its first member is in class. */
export function squadAggregateClassmateAttended(squad: Circle, nightDate: string, userCompleted: boolean): boolean {
  const member = firstMember(squad);
  // A user who has finished class finds the classmate there in any case; without members and
  // before that, nobody has come.
  if (userCompleted || !member) return userCompleted;
  // A percentage that starts at 42. Five anonymous check-ins already reach the cap of 35, and the
  // user's own add 8 once, however many there are: three check-ins and one of his give 42 + 21 + 8
  // = 71.
  const chance = 42 + Math.min(35, 7 * squad.anonCheckIns) + (squad.userCheckInDates.length ? 8 : 0);
  // The night is part of the hashed text, so the answer holds when asked again the same night and
  // is drawn anew for the next.
  return hash31(`${squad.id}:${member.id}:${nightDate}`) % 100 < chance;
}

function classmateFromSquadMember(squad: Circle, concern: MainConcern): Classmate {
  const member = firstMember(squad);
  const blank = createClassmate(concern);
  if (!member) return blank;
  const { id, alias, avatar } = member;
  return { ...blank, id, alias, avatar: signOf(avatar), source: "squad", linkedMemberId: id };
}

/** The stage draws a sign, and no picture. */
const signOf = (avatar: string | undefined) => splitAvatarFields(avatar, null).avatar;

const NOBODY = { id: "no_real_classmate", alias: "", avatar: "" };

function classmateFromApiCohort(cohort: NightSchoolCohort | null, concern: MainConcern, current: Classmate): Classmate {
  // The link to a squad member must not survive in a classmate from the server, while fields such
  // as the attendance dots are carried over.
  const { linkedMemberId: _, ...known } = current;
  const { userId = current.id, alias, avatar } = cohort?.classmate ?? {};
  // No answer and an answer without a named classmate both leave the seat to `NOBODY`. A named one
  // without an id keeps the current id.
  const who = alias ? { id: userId, alias, avatar: signOf(avatar) } : NOBODY;
  return { ...known, ...who, mainConcern: concern, source: "api" };
}

/** Who sits beside the user tonight. Never rejects. */
export async function resolveClassmatePresence(request: PresenceRequest): Promise<ClassmatePresenceResult> {
  const { concern, classmate, episodeIndex, userCompleted, nightDate, userSeed } = request;
  const [preferred, mayMeet] = await Promise.all([loadClassmatePresenceMode(), mayMeetClassmates()]);
  // Skipping the load leaves the concern undefined, which matches none, so the squad branch can't
  // be reached without permission.
  const squad = mayMeet && preferred !== "simulated" ? await loadSleepSquad() : null;
  const circle = squad && { squadPoolProgress: squad.poolProgress, squadLabel: squad.label };
  const mode = resolveEffectivePresenceMode(preferred, userSeed, squad?.mainConcern === concern);
  if (mode === "squad" && squad) {
    // The user counts as one however many dates he has, and the result is raised to at least 1
    // below.
    const others = squad.anonCheckIns + (squad.userCheckInDates.length ? 1 : 0);
    return {
      mode,
      classmate: classmateFromSquadMember(squad, concern),
      attendedTonight: squadAggregateClassmateAttended(squad, nightDate, userCompleted),
      onlineTonight: Math.max(1, others),
      ...circle,
    };
  }
  // Without permission the server isn't asked even if the mode is "api"; control then goes on to
  // the simulation.
  if (mode === "api" && mayMeet) {
    const cohort = await fetchNightSchoolCohort(concern);
    return {
      mode,
      classmate: classmateFromApiCohort(cohort, concern, classmate),
      attendedTonight: userCompleted || cohort?.classmate?.attendedTonight === true,
      onlineTonight: cohort?.onlineTonight ?? 1,
      ...circle,
    };
  }
  // A classmate without a name from the server can't be played either.
  const played = classmate.alias ? classmate : createClassmate(concern);
  // The mode is written out because the chosen one may still be "api" here. `played` serves both
  // fields, so the attendance belongs to the classmate who is shown.
  return {
    mode: "simulated",
    classmate: { ...played, source: "simulated" },
    attendedTonight: simulateClassmateAttendedToday(played, userCompleted, episodeIndex, nightDate),
    ...circle,
  };
}

export function formatPresenceMeta({ mode, onlineTonight, squadLabel }: ClassmatePresenceResult): string | null {
  if (mode === "api" && onlineTonight !== undefined) return `Velmo班 · 今晚 ${onlineTonight} 位同学已到课`;
  return mode === "squad" && squadLabel ? `小队聚合 · ${squadLabel}` : null;
}
