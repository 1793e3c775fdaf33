/*
 * Turns the samples of one radar night into minutes, series and a score, and settles which night
 * is shown. The summary joins the sorted samples into segments and reads the time in and out of
 * bed from these, while heart, breath and latency come from the samples with somebody in bed.
 * Nothing is kept between calls. chooseRadarNight falls back to the first earlier night that it
 * meets, so its list must have the newest night first.
 */
import { mean } from "@/core/mean";
import { clockText, localClock, localMoment, MINUTE_MS } from "@/core/time";
import { PRESENCE } from "@/features/nights/devices/radarPresence";
import { getTonightDate } from "@/features/nights/sleep/lastNight";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { inBedLabel } from "../ble/codes";
import type { RadarLocalNight, RadarLocalNightSummary, RadarLocalSample, RadarLocalSegment } from "./types";

const MOST_POINTS = 48;
const SPIKE = 80;
/**
 * A rise by this much over the sample before counts as a spike, even below SPIKE.
 */
const JUMP = 25;
const CALM = 25;
const ASLEEP_AFTER_MS = 3 * MINUTE_MS;
/**
 * Seven and a half hours earn all 40 points for time in bed; each 12 minutes more or less cost
 * one.
 */
const BEST_MINUTES = 450;

const NOTES = {
  short: "有人时长偏短，或手机中途离开了雷达",
  long: "有人偏长，可能含坐着、站在附近的时间",
  usual: "这是Velmo按有人/体动估算的夜记，不是原厂深浅睡报告",
};

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
/**
 * No values give undefined rather than 0, so that a missing average can be told from a measured
 * one.
 */
const meanOf = (values: readonly number[]) => (values.length ? Math.round(mean(values)) : undefined);
/**
 * A zero counts as not measured and stays out of averages and series.
 */
const isTold = (value: number | undefined): value is number => value !== undefined && value > 0;
/**
 * A missing value passes, so a night without heart or breath readings loses no points for it.
 */
const isBetween = (value: number | undefined, least: number, most: number) =>
  value === undefined || (value >= least && value <= most);

/** At most 48 values, each the mean of its share. */
function reduceSeries(values: readonly number[]): number[] {
  const count = values.length;
  if (count <= MOST_POINTS) return [...values];
  return Array.from({ length: MOST_POINTS }, (_, bucket) => {
    // Neighbouring shares meet without gap or overlap. Of 100 values the first share takes places
    // 0 and 1, the last 97 to 99.
    const from = Math.floor((bucket * count) / MOST_POINTS);
    const to = Math.max(from + 1, Math.floor(((bucket + 1) * count) / MOST_POINTS));
    return meanOf(values.slice(from, to)) ?? 0;
  });
}

function findSegments(samples: readonly RadarLocalSample[]): RadarLocalSegment[] {
  const segments: RadarLocalSegment[] = [];
  for (const { t, inBed = PRESENCE.nobody } of samples) {
    const open = segments.at(-1);
    // The open segment is stretched to this sample before the states are compared, so the time
    // between two samples belongs to the earlier one. With somebody at minute 0 and nobody at
    // minute 5, the first segment lasts 5 minutes. A state first seen in the last sample gets a
    // segment of no length.
    if (open) open.end = t;
    if (open?.inBed !== inBed) segments.push({ start: t, end: t, inBed, label: inBedLabel(inBed) });
  }
  return segments;
}

const minutesOf = (segments: readonly RadarLocalSegment[]) =>
  sum(segments.map(({ start, end }) => (end - start) / MINUTE_MS));

function findLatency(samples: readonly RadarLocalSample[]): number | null {
  const there = samples.filter(({ inBed }) => inBed === PRESENCE.somebody);
  const first = there[0]?.t;
  if (first === undefined) return null;
  // One calm sample is enough, at least three minutes after the first with somebody in bed. A
  // sample without movement counts as calm. If none is found, the latency is null, not 0.
  const calm = there.find(({ t, movement = 0 }) => t - first >= ASLEEP_AFTER_MS && movement < CALM);
  return calm ? Math.round((calm.t - first) / MINUTE_MS) : null;
}

function countSpikes(samples: readonly RadarLocalSample[]): number {
  return samples.filter(({ movement = 0 }, index) => {
    const { movement: before = 0 } = samples[index - 1] ?? {};
    // The first sample has nothing to be compared with and never counts. A jump also needs a
    // movement above zero before it: 10 to 35 counts, 0 to 79 doesn't.
    return index > 0 && (movement >= SPIKE || (before > 0 && movement >= before + JUMP));
  }).length;
}

/** A night by presence and motion alone; null before the second sample. */
export function summarizeRadarLocalNight(given: readonly RadarLocalSample[]): RadarLocalNightSummary | null {
  // Sorting works on a copy, since the given list is read-only.
  const samples = [...given].sort((a, b) => a.t - b.t);
  const [first, last] = [samples[0], samples.at(-1)];
  if (!first || !last || samples.length < 2) return null;

  const segments = findSegments(samples);
  const isThere = ({ inBed }: { inBed?: number }) => inBed === PRESENCE.somebody;
  const inBed = minutesOf(segments.filter(isThere));
  // Only a direct step from somebody to nobody counts. With any other state between the two, the
  // absence isn't a way out of bed.
  const outBedCount = segments.filter(
    (segment, index) => segment.inBed === PRESENCE.nobody && segments[index - 1]?.inBed === PRESENCE.somebody,
  ).length;
  const restlessCount = countSpikes(samples);

  const there = samples.filter(isThere);
  const hearts = there.map(({ hr }) => hr).filter(isTold);
  const breaths = there.map(({ br }) => br).filter(isTold);
  const [avgHeart, avgBreath] = [meanOf(hearts), meanOf(breaths)];
  const avgSignal = meanOf(samples.map(({ signal }) => signal).filter(isTold));

  // The parts give at most 40, 25, 20, 10 and 5 points. Five spikes in 100 samples leave 0.95 *
  // 25, rounded to 24. No time in bed gives 0 for the first part, instead of what the distance
  // from the best would leave.
  const points = [
    inBed > 0 ? Math.max(0, Math.round(40 - Math.abs(inBed - BEST_MINUTES) / 12)) : 0,
    Math.round(Math.max(0, 1 - restlessCount / samples.length) * 25),
    isBetween(avgHeart, 40, 120) && isBetween(avgBreath, 8, 30) ? 20 : 8,
    (avgSignal ?? 0) >= 15 ? 10 : 3,
    outBedCount <= 2 ? 5 : 0,
  ];
  // Heart, breath and signal fields are left out altogether when nothing was measured, since
  // spreading 0 or false adds no keys. outBedMinutes takes in every state but somebody, not just
  // nobody.
  return {
    sampleCount: samples.length,
    startAt: first.t,
    endAt: last.t,
    inBedMinutes: Math.round(inBed),
    outBedMinutes: Math.round(minutesOf(segments.filter((segment) => !isThere(segment)))),
    outBedCount,
    latencyMinutes: findLatency(samples),
    restlessCount,
    ...(hearts.length && { avgHeart, minHeart: Math.min(...hearts), maxHeart: Math.max(...hearts) }),
    ...(breaths.length && { avgBreath, minBreath: Math.min(...breaths), maxBreath: Math.max(...breaths) }),
    ...(avgSignal !== undefined && { avgSignal }),
    score: Math.min(99, sum(points)),
    scoreNote: inBed < 4 * 60 ? NOTES.short : inBed > 10 * 60 ? NOTES.long : NOTES.usual,
    segments,
    heartSeries: reduceSeries(hearts),
    breathSeries: reduceSeries(breaths),
    categories: reduceSeries(there.map(({ t }) => t)).map(clockText),
  };
}

/** Minutes from midnight. */
const DUSK = -6 * 60;

/** A radar that is linked all day also sees who sits near it in the afternoon. */
export const samplesSinceDusk = ({ nightDate, samples }: RadarLocalNight): RadarLocalSample[] =>
  samples.filter(({ t }) => t >= localMoment(nightDate, DUSK));

const NOON = 12;
const EVENING = 21;

/** From noon to the evening people ask for the night that ended this morning. */
export function shownRadarNightDate(now = Date.now()): string {
  // Noon belongs to this span and 21:00 no longer does: at 20:59 on June 9 the night of June 9 is
  // shown, at 21:00 that of June 10.
  const { hour } = localClock(now);
  return hour >= NOON && hour < EVENING ? getNightDateFromDate(now) : getTonightDate(now);
}

/** The night of that date, else the last one before it. */
export const chooseRadarNight = (nights: readonly RadarLocalNight[], nightDate: string): RadarLocalNight | null =>
  nights.find((night) => night.nightDate === nightDate) ?? nights.find((night) => night.nightDate < nightDate) ?? null;
