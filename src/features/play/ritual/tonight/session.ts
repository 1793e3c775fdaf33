import { eveningDay } from "@/core/days";
import { asArray, asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { getTonightDate } from "@/features/nights/sleep/lastNight";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { kv } from "@/platform/kv";
import type { Chapter7Session, Chapter7Step, TonightFeatures, TonightPortrait, TonightSmash } from "./types";
import { WEATHERS } from "./weathers";

const emptySession = (): Chapter7Session => ({
  nightDate: getNightDateFromDate(),
  step: "intro",
  residueIds: [],
  freeText: "",
  redrawUsed: false,
  updatedAt: new Date().toISOString(),
});

const FIGURES = ["arousal", "residue", "body", "moodWeather", "sleepGate"] as const;

function readFeatures(value: unknown): TonightFeatures | undefined {
  const record = asRecord(value);
  return record && FIGURES.every((figure) => asNumber(record[figure]) !== undefined)
    ? (record as unknown as TonightFeatures)
    : undefined;
}

function readPortrait(value: unknown): TonightPortrait | undefined {
  const record = asRecord(value);
  const texts = [record?.title, record?.oneLiner, record?.careHint, record?.echo, record?.weather].map(asText);
  const features = readFeatures(record?.features);
  if (!features || texts.includes(undefined) || !Object.hasOwn(WEATHERS, texts[4] ?? "")) return undefined;
  return { ...(record as unknown as TonightPortrait), features, tags: asListOf(record?.tags, asText) ?? [] };
}

function readSmash(value: unknown): TonightSmash | undefined {
  const record = asRecord(value);
  const figures = [record?.hits, record?.stressBefore, record?.stressAfter].map(asNumber);
  return figures.includes(undefined) ? undefined : (record as unknown as TonightSmash);
}

function readSession(stored: unknown): Chapter7Session | undefined {
  const record = asRecord(stored);
  if (!record) return undefined;
  const features = readFeatures(record.features);
  const portrait = readPortrait(record.portrait);
  const smash = readSmash(record.smash);
  const [mood, drawnEventId, seedId] = [record.mood, record.drawnEventId, record.seedId].map(asText);
  return {
    nightDate: asText(record.nightDate) ?? "",
    step: (asText(record.step) || "intro") as Chapter7Step,
    residueIds: asArray(record.residueIds)?.flatMap((id) => asText(id) ?? []) ?? [],
    freeText: asText(record.freeText) ?? "",
    redrawUsed: Boolean(record.redrawUsed),
    updatedAt: asText(record.updatedAt) ?? "",
    ...(mood && { mood }),
    ...(smash && { smash }),
    ...(portrait && { portrait }),
    ...(features && { features }),
    ...(drawnEventId && { drawnEventId }),
    ...(seedId && { seedId }),
  };
}

/** Where the user stands in tonight's ritual. Screens read it through `useTonight`. */
export const chapter7Session = createStoredState<Chapter7Session>({
  key: "@velmo_chapter7_session_v1",
  storage: kv,
  follows: "account",
  empty: emptySession,
  decode: readSession,
  showsEarly: true,
});

/**
 * The evening lasts until 04:00: whoever is in the middle of it at midnight goes on, and whoever ends it at 00:30 begins
 * anew in the next one. So does who couldn't sleep any more at 04:20: until noon it was still the night before.
 */
export const ritualNight = (at?: number): string => `${eveningDay(at)} ${getTonightDate(at)}`;

/** The session, or a new one in place of an earlier night's. */
export function ofNight(session: Chapter7Session, night = ritualNight()): Chapter7Session {
  const touched = Date.parse(session.updatedAt);
  return touched && ritualNight(touched) === night ? session : emptySession();
}

export const loadChapter7Session = async (): Promise<Chapter7Session> => ofNight(await chapter7Session.load());
export const getChapter7SessionSync = (): Chapter7Session => ofNight(chapter7Session.get());

/** A field that is given as undefined is removed. */
export type SessionPatch = {
  [K in keyof Omit<Chapter7Session, "nightDate" | "updatedAt">]?: Chapter7Session[K] | undefined;
};

/** What can't be written is kept as long as the app runs. */
export async function saveChapter7Session(patch: SessionPatch): Promise<Chapter7Session> {
  await chapter7Session.change((session) => {
    const next = { ...ofNight(session), ...patch, updatedAt: new Date().toISOString() };
    return Object.fromEntries(
      Object.entries(next).filter(([, value]) => value !== undefined),
    ) as unknown as Chapter7Session;
  });
  return getChapter7SessionSync();
}

const LABELS: Readonly<Record<Chapter7Step, string>> = {
  intro: "进入今夜",
  mood: "继续 · 心情",
  smash: "继续 · 泄压",
  feel: "继续 · 感受",
  portrait: "继续 · 今夜态",
  draw: "继续 · 抽签",
  event: "继续 · 这一幕",
  planted: "继续 · 去花园",
  done: "今晚已完成 · 再看一遍",
};

/** What the way into the ritual says. */
export const chapter7ResumeLabel = (step: string): string =>
  Object.hasOwn(LABELS, step) ? LABELS[step as Chapter7Step] : "继续今夜";
