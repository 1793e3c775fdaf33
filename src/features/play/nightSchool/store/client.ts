import { createLog } from "@/core/log";
import { asFlag, asListOf, asNumber, asRecord, asText, type JsonRecord } from "@/core/read";
import { callServer } from "@/features/user/account/serverCall";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";

const log = createLog("night-school-api");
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

/** What troubles somebody's sleep is health data, and every question here names it. */
export const mayMeetClassmates = async (): Promise<boolean> => (await loadPrivacyConsent()).cloudHealthSync;

async function call(path: string, body?: NightSchoolCheckIn): Promise<JsonRecord | undefined> {
  if (!(await mayMeetClassmates())) return undefined;
  const address = `/social/night-school/${path}`;
  const answer = await callServer({ path: address, access: "any", ...(body && { method: "POST", body }) });
  if (answer.ok) return asRecord(answer.data);
  if (answer.status > 0 && answer.error !== "user_banned") log.warn(path.split("?")[0], "failed:", answer.status);
  return undefined;
}

export async function fetchNightSchoolCohort(concern: string): Promise<NightSchoolCohort | null> {
  const answer = await call(`cohort?concern=${encodeURIComponent(concern)}`);
  const cohort = asRecord(answer?.cohort);
  if (!cohort) return null;
  const { userId, alias, avatar, attendedTonight } = asRecord(cohort.classmate) ?? {};
  const name = asText(alias);
  const id = asText(userId);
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

export const postNightSchoolCheckIn = async (checkIn: NightSchoolCheckIn): Promise<boolean> =>
  asFlag((await call("check-in", checkIn))?.ok) ?? false;

export function readWallNote(value: unknown): WallNote | undefined {
  const record = asRecord(value);
  const [id, nightDate, text, createdAt] = [record?.id, record?.nightDate, record?.text, record?.createdAt].map(asText);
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
  const answer = await call(`wall?concern=${encodeURIComponent(concern)}&limit=${limit}`);
  return asListOf(answer?.notes, readWallNote) ?? null;
}
