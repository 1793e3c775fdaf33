/*
 * Turns the raw numbers of a mattress, the open tab and the selected airbag into what the home
 * picture draws: tabs, markers, chips, one focus and the active rings. `describeMattress` picks
 * one of two builders by model, and each returns the same shape from its arguments alone. Markers,
 * chips and focus are tied together by shared ids such as "leftBed", so an id must change in all
 * of them at once. What the mattress is doing usually outranks the tab when the focus is chosen.
 */
import { isQelAirbagMassageMode, qelAirbagModeLabel } from "../qel/commandTables";
import { qelIbPersonLabel } from "../qel/payloadViews";
import { type QelNumbers, UNKNOWN } from "../qel/viewFields";
import type { PhotoMarker, ReadingChip } from "./types";
import { dash, presenceWord } from "./vitalValues";
import { ISWB_MARKERS, ibPhotoMarkers, ibZoneLabel, ibZonePair } from "./zoneMarkers";

/**
 * The ids are compared as plain strings in `findFocus` and the rings; one without a case there
 * falls through to the last choice.
 */
const IB_TABS = [
  { id: "pose", label: "姿态" },
  { id: "sleep", label: "助眠" },
  { id: "lastnight", label: "昨夜" },
  { id: "snore", label: "止鼾" },
  { id: "air", label: "气压" },
  { id: "more", label: "更多" },
] as const;
const ISWB_TABS = [
  { id: "lastnight", label: "昨夜" },
  { id: "sleep", label: "助眠" },
  { id: "heat", label: "加热" },
  { id: "air", label: "气压" },
  { id: "more", label: "更多" },
] as const;

export interface MattressState {
  numbers: QelNumbers;
  /**
   * Undefined when unknown, which is not the same as false: false overrules the report, undefined
   * lets it speak.
   */
  inBed?: boolean;
  tab: string;
  /** The selected airbag, "1" to "8". */
  ibZone: string;
}

interface Place {
  x: number;
  y: number;
  active: boolean;
}

/** What is drawn of one model. */
interface MattressView {
  tabs: readonly { id: string; label: string }[];
  markers: readonly PhotoMarker[];
  chips: Readonly<Record<string, ReadingChip>>;
  /** The one place that matters now. */
  focus: string;
  /** Where the mattress is at work. */
  rings: Place[];
}

/** Who lies on a side that tells nothing of itself at this moment: by the night's report, unless the bed is empty. */
function presenceOf(report: number | undefined, inBed: boolean | undefined): string {
  // With `inBed` true and no report this gives 1; with neither it stays undefined. A report of 1
  // for a bed known to be empty becomes 0.
  const code = inBed === false ? 0 : (report ?? (inBed ? 1 : undefined));
  // Any other code, say 2, is told as UNKNOWN and not forced into present or absent.
  return code === undefined || code === 0 || code === 1 ? presenceWord(code, "有人", "无人") : UNKNOWN;
}

const isRunning = (motor: number | undefined) => Boolean(motor);
const isIn = (tab: string, ...tabs: string[]) => tabs.includes(tab);

function ringAt(markers: readonly PhotoMarker[], id: string, active: boolean): Place {
  // An id without a marker gives a ring at 0, 0 and no error.
  const { x = 0, y = 0 } = markers.find((marker) => marker.id === id) ?? {};
  return { x, y, active };
}

/** The model with two bed sides, a motor for each head and eight airbags. */
function ibState({ numbers, inBed, tab, ibZone }: MattressState): MattressView {
  const { personL, personR, sleepPersonL, sleepPersonR, snoreL, snoreR, motor0, motor2 } = numbers;
  const markers = ibPhotoMarkers(ibZone);
  const { leftZone, rightZone } = ibZonePair(ibZone);
  // One running motor counts for both sides: both head rings light up, and the focus goes to the
  // left head whatever the tab.
  const isPosing = isRunning(numbers.motorRun0) || isRunning(numbers.motorRun2);
  // A side's own code goes through its own table, since its 0 and the report's 0 mean different
  // things. `inBed` therefore has no say once that code is there.
  const person = (code: number | undefined, report: number | undefined) =>
    code === undefined ? presenceOf(report, inBed) : qelIbPersonLabel(code);
  const zone = (num: string): ReadingChip => ({
    label: ibZoneLabel(num),
    value: `${dash(numbers[`bag${num}`])} Pa`,
    note: "当前分区",
  });

  function findFocus(): string {
    if (tab === "pose" || isPosing) return "leftHead";
    // Airbags 5 to 8 lie on the right, so "6" focuses `rightPa` and "2" `leftPa`.
    if (tab === "air") return Number(ibZone) >= 5 ? "rightPa" : "leftPa";
    return tab === "snore" ? "rightBed" : "leftBed";
  }
  return {
    tabs: IB_TABS,
    markers,
    focus: findFocus(),
    chips: {
      leftBed: { label: "左床", value: person(personL, sleepPersonL), note: snoreL ? "打鼾" : "左侧" },
      rightBed: { label: "右床", value: person(personR, sleepPersonR), note: snoreR ? "打鼾" : "右侧" },
      leftHead: { label: "左床头", value: dash(motor0), note: "抬起高度" },
      rightHead: { label: "右床头", value: dash(motor2), note: "抬起高度" },
      leftPa: zone(leftZone),
      rightPa: zone(rightZone),
    },
    rings: [
      ringAt(markers, "leftHead", isPosing || isIn(tab, "pose", "sleep")),
      ringAt(markers, "rightHead", isPosing || tab === "pose"),
      ringAt(markers, "leftPa", tab === "air"),
      ringAt(markers, "rightPa", tab === "air"),
    ],
  };
}

/**
 * The heating ring borrows x from the left bed marker but lies at this height, as a fraction of
 * the picture.
 */
const HEAT_HEIGHT = 0.56;

/** The model that supports the waist, with two airbags, warmth and massage. */
function iswbState({ numbers, inBed, tab }: MattressState): MattressView {
  const { personL, personR, sleepPersonL, sleepPersonR, heatL, heatR, airModeL, airModeR } = numbers;
  const markers = ISWB_MARKERS;
  // Either side's warmth is enough, and the one heating ring stands for both.
  const isHeating = heatL === 1 || heatR === 1;
  const massage = [isQelAirbagMassageMode(airModeL), isQelAirbagMassageMode(airModeR)];
  const air = (mode: number | undefined, rest: string) =>
    isQelAirbagMassageMode(mode) ? `${qelAirbagModeLabel(mode)}中` : rest;

  function findFocus(): string {
    // Heating comes first, then the sleep tab; massage lights rings but doesn't move the focus.
    if (tab === "heat" || isHeating) return "leftPa";
    return tab === "sleep" ? "rightBed" : "rightPa";
  }
  return {
    tabs: ISWB_TABS,
    markers,
    focus: findFocus(),
    chips: {
      leftBed: {
        label: "左床",
        value: presenceOf(personL ?? sleepPersonL, inBed),
        note: heatL === 1 ? "加热中" : "左侧",
      },
      rightBed: {
        label: "右床",
        value: presenceOf(personR ?? sleepPersonR, inBed),
        note: heatR === 1 ? "加热中" : "右侧",
      },
      leftPa: { label: "左气压", value: `${dash(numbers.pressureLeft)} Pa`, note: air(airModeL, "左侧气囊") },
      rightPa: { label: "右气压", value: `${dash(numbers.pressureRight)} Pa`, note: air(airModeR, "右侧气囊") },
    },
    rings: [
      ringAt(markers, "leftPa", massage[0] || tab === "sleep"),
      ringAt(markers, "rightBed", Boolean(massage[1])),
      { ...ringAt(markers, "leftBed", isHeating || tab === "heat"), y: HEAT_HEIGHT },
    ],
  };
}

/**
 * Each kind other than "qel-ib" gets the second view, so a new model needs a case of its own here.
 */
export const describeMattress = (kind: string, state: MattressState): MattressView =>
  kind === "qel-ib" ? ibState(state) : iswbState(state);
