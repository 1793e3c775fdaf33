/*
 * Sends the class's requests through `callClass` and builds typed records out of answers whose
 * shape nobody vouches for. Fields are read one by one: an optional one that is missing gets a
 * default or is left out, while an answer without a cohort gives null as a whole.
 */
import { asFlag, asListOf, asNumber, asRecord, asText } from "@/core/read";
import { callClass } from "../classServer";

const SHOWN_NOTES = 30;

/** Who else is in class tonight. */
export interface NightSchoolCohort {
  classmate?: { userId?: string; alias: string; avatar: string; attendedTonight: boolean };
  onlineTonight: number;
}

export interface NightSchoolCheckIn {
  mainConcern: string;
  episodeIndex: number;
  nightDate: string;
  wallNote?: string;
}

/** One line that somebody left for the class. */
export interface WallNote {
  id: string;
  nightDate: string;
  text: string;
  createdAt: string;
  episodeIndex: number;
  alias: string;
  avatar: string;
}

export async function fetchNightSchoolCohort(concern: string): Promise<NightSchoolCohort | null> {
  const answer = await callClass(`night-school/cohort?concern=${encodeURIComponent(concern)}`);
  const cohort = asRecord(answer?.cohort);
  if (!cohort) return null;
  const { userId, alias, avatar, attendedTonight } = asRecord(cohort.classmate) ?? {};
  const name = asText(alias);
  const id = asText(userId);
  // The name decides whether there is a classmate at all: without one even a known id is dropped.
  // A name without an id is kept, and `userId` is then left out instead of being set to undefined.
  return {
    onlineTonight: asNumber(cohort.onlineTonight) ?? 0,
    ...(name && {
      classmate: {
        ...(id && { userId: id }),
        alias: name,
        avatar: asText(avatar) ?? "",
        attendedTonight: attendedTonight === true,
      },
    }),
  };
}

/**
 * No answer and an answer without a readable `ok` both count as a check-in that failed.
 */
export const postNightSchoolCheckIn = async (checkIn: NightSchoolCheckIn): Promise<boolean> =>
  asFlag((await callClass("night-school/check-in", checkIn))?.ok) ?? false;

export function readWallNote(value: unknown): WallNote | undefined {
  const record = asRecord(value);
  const [id, nightDate, text, createdAt] = [record?.id, record?.nightDate, record?.text, record?.createdAt].map(asText);
  // Without one of these three a note can't be shown; the time, episode, name and avatar have
  // defaults instead.
  if (!id || !nightDate || !text) return undefined;
  return {
    id,
    nightDate,
    text,
    createdAt: createdAt ?? "",
    episodeIndex: asNumber(record?.episodeIndex) ?? 0,
    alias: asText(record?.alias) || "同学",
    avatar: asText(record?.avatar) ?? "",
  };
}

export async function fetchNightSchoolWallNotes(concern: string, limit = SHOWN_NOTES): Promise<WallNote[] | null> {
  const answer = await callClass(`night-school/wall?concern=${encodeURIComponent(concern)}&limit=${limit}`);
  return asListOf(answer?.notes, readWallNote) ?? null;
}
