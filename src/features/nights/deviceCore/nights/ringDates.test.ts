/*
 * Replays journeys and broken nights with one ring and checks the date and the minutes under which
 * each sleep ends up. A journey is a list of looks at the app: each look moves the zone and the
 * clock, adds new sleeps to the ring's memory, pulls, settles, and then feeds in the ring's live
 * reading. Looks build on the state left by earlier ones, so their order matters. The last two
 * tests call the same steps by hand, to see what is shown while a night is still incomplete.
 */
import { RING, startPhone } from "@tests/kits/devicePhone";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

interface Place {
  zone: string;
  utc: string;
}
const HOME: Place = { zone: "Asia/Shanghai", utc: "+08:00" };
const ANGELES: Place = { zone: "America/Los_Angeles", utc: "-07:00" };
const BERLIN: Place = { zone: "Europe/Berlin", utc: "+02:00" };

let app: Awaited<ReturnType<typeof startPhone>>;
/**
 * The offset is part of the text, so the instant does not depend on the zone the process is in.
 * That lets a sleep at home be described while the phone is already abroad.
 */
const at = ({ utc }: Place, time: string) => Date.parse(`2026-06-${time}${utc}`);
function goTo(place: Place, time: string): void {
  // Zone and clock have to move together: the same instant can fall on different dates in two
  // places, for example 19:00 on the 8th in Los Angeles is 10:00 on the 9th in Shanghai.
  process.env.TZ = place.zone;
  vi.setSystemTime(at(place, time));
}

beforeEach(async () => {
  goTo(HOME, "05T07:30");
  app = await startPhone();
  await app.link(RING);
});
afterEach(() => {
  process.env.TZ = HOME.zone;
});

/** As the ring tells it: "07T23:00 08T05:50" by the clock of that place. */
function slept(place: Place, span: string): DeviceSleepNight {
  // "07T23:00 08T05:50" gives 410 minutes, split below into 40 deep and 370 light. A span must
  // last at least 40 minutes, or the light part would become negative.
  const [startTimeMs = 0, endTimeMs = 0] = span.split(" ").map((time) => at(place, time));
  const totalMinutes = (endTimeMs - startTimeMs) / 60_000;
  const stages = { deepMinutes: 40, lightMinutes: totalMinutes - 40, remMinutes: 0, awakeMinutes: 0 };
  return { totalMinutes, ...stages, startTimeMs, endTimeMs, sleepDayMs: endTimeMs };
}

/** The app is opened in this place at this time; the ring has seen these sleeps since. */
type Look = [place: Place, time: string, ...sleeps: DeviceSleepNight[]];
const atHome: Look[] = [
  [HOME, "06T07:30", slept(HOME, "05T23:00 06T05:30")],
  [HOME, "07T07:30", slept(HOME, "06T23:00 07T05:40")],
  [HOME, "08T07:30", slept(HOME, "07T23:00 08T05:50")],
];
/**
 * Minutes of the three nights at home, by month and day: 23:00 to 05:30 is 390, to 05:40 is 400
 * and to 05:50 is 410.
 */
const known = { "06-06": 390, "06-07": 400, "06-08": 410 };

// Each row holds a name, the looks, and the minutes expected per date. Pieces of one night add up:
// 22:48 to 03:00 and 04:38 to 07:00 give 252 + 142 = 394. Naps and dozes add nothing, so the hour
// from 09:30 in that row is absent from the sum. A night slept at home keeps its home date abroad:
// its end at 05:50 on the 8th is 23:50 on the 7th in Berlin, and it still counts for 06-08.
it.each<[string, Look[], Record<string, number>]>([
  [
    "over the Pacific and back, awake in the first night there",
    [
      ...atHome,
      [ANGELES, "08T19:00", slept(HOME, "08T23:30 09T06:00")],
      [ANGELES, "09T02:00"],
      [ANGELES, "09T07:30", slept(ANGELES, "08T23:00 09T05:00")],
      [ANGELES, "10T07:30", slept(ANGELES, "09T23:00 10T05:10")],
      [HOME, "13T07:30", slept(HOME, "12T23:00 13T05:20")],
    ],
    { ...known, "06-09": 360, "06-10": 370, "06-13": 380 },
  ],
  [
    "to Berlin, with a night that was not fetched before, and a nap there",
    [
      ...atHome.slice(0, 2),
      [BERLIN, "08T18:00", slept(HOME, "07T23:00 08T05:50"), slept(BERLIN, "08T14:00 08T17:30")],
      [BERLIN, "09T07:30", slept(BERLIN, "08T23:00 09T06:00")],
    ],
    { ...known, "06-09": 420 },
  ],
  [
    "with two nights that were only fetched overseas",
    [
      ...atHome.slice(0, 1),
      [
        ANGELES,
        "09T07:30",
        slept(HOME, "06T23:00 07T05:40"),
        slept(HOME, "07T23:00 08T05:50"),
        slept(ANGELES, "09T00:00 09T06:00"),
      ],
    ],
    { ...known, "06-09": 360 },
  ],
  [
    "cut in two, told whole and in pieces, at home and overseas",
    [
      ...atHome,
      [HOME, "09T03:30", slept(HOME, "08T22:48 09T03:00")],
      [HOME, "09T07:30", slept(HOME, "09T04:38 09T07:00")],
      [HOME, "09T14:30", slept(HOME, "09T09:30 09T10:30")],
      [ANGELES, "09T20:00"],
      [BERLIN, "10T08:00"],
    ],
    { ...known, "06-09": 252 + 142 },
  ],
  [
    "cut around midnight",
    [...atHome, [HOME, "09T07:30", slept(HOME, "08T22:00 08T23:40"), slept(HOME, "09T00:30 09T06:30")]],
    { ...known, "06-09": 100 + 360 },
  ],
  [
    "of who lay awake around midnight",
    [
      ...atHome,
      [HOME, "09T00:20", slept(HOME, "08T20:30 08T23:40")],
      [HOME, "09T07:30", slept(HOME, "09T01:10 09T04:30")],
    ],
    { ...known, "06-09": 190 + 200 },
  ],
  [
    "after a doze in the evening, and before a nap",
    [
      ...atHome,
      [HOME, "08T21:40", slept(HOME, "08T20:00 08T21:00")],
      [HOME, "09T16:00", slept(HOME, "08T23:00 09T06:00"), slept(HOME, "09T14:00 09T15:30")],
    ],
    { ...known, "06-09": 420 },
  ],
  [
    "by day, after a night at work, in two pieces",
    [
      ...atHome,
      [HOME, "09T12:30", slept(HOME, "09T08:40 09T12:00")],
      [HOME, "09T17:00", slept(HOME, "09T13:30 09T16:45")],
      [HOME, "10T17:00", slept(HOME, "10T07:40 10T12:00"), slept(HOME, "10T14:00 10T16:00")],
      [HOME, "11T17:00", slept(HOME, "11T08:40 11T10:20"), slept(HOME, "11T11:00 11T16:00")],
      [HOME, "12T15:00", slept(HOME, "12T05:30 12T08:10"), slept(HOME, "12T09:30 12T13:00")],
    ],
    { ...known, "06-09": 200 + 195, "06-10": 260 + 120, "06-11": 100 + 300, "06-12": 160 + 210 },
  ],
  [
    "before two long naps",
    [
      ...atHome,
      [HOME, "09T07:30", slept(HOME, "08T23:00 09T06:00")],
      [HOME, "09T17:00", slept(HOME, "09T09:00 09T11:30"), slept(HOME, "09T13:00 09T16:00")],
    ],
    { ...known, "06-09": 420 },
  ],
])("keeps each night under its own date: %s", async (_name, looks, expected) => {
  for (const [place, time, ...sleeps] of looks) {
    goTo(place, time);
    // Rows list their sleeps oldest first while the ring tells the newest first, hence the
    // reversal. The ring's memory is cut to seven entries. A look without sleeps pulls the same
    // memory again under another clock or zone, which must change nothing.
    app.ring.nights = [...sleeps.toReversed(), ...app.ring.nights].slice(0, 7);
    await app.pullSleepData();
    await app.settle();
    // All day the ring repeats the newest night alone.
    app.updateFromSensorData({ ...app.ring.reading(), extra: {} });
    await app.settle();
  }
  const stored = app.getSleepNightsSync();
  expect(Object.fromEntries(stored.map((night) => [night.nightDate.slice(5), night.durationMinutes]))).toEqual(
    expected,
  );
  // The night shown as the last one must be the newest stored; at(-1) counts on the store listing
  // its nights from oldest to newest.
  expect(app.buildConsumptionSleepState().lastNight).toMatchObject({
    nightDate: stored.at(-1)?.nightDate,
    durationMinutes: stored.at(-1)?.durationMinutes,
  });
});

it("judges no night by a doze before it, which is all that a ring tells that was charged since", async () => {
  const before = slept(HOME, "07T23:00 08T05:50");
  const doze = slept(HOME, "08T19:30 08T20:50");
  const lookAt = async (time: string, ...nights: DeviceSleepNight[]) => {
    goTo(HOME, time);
    app.ring.nights = nights;
    await app.pullSleepData();
    await app.settle();
    const { lastNight, targetNightState } = app.buildConsumptionSleepState();
    return [lastNight?.durationMinutes, targetNightState];
  };
  // An evening doze of 80 minutes, with nothing else known, gives no last night at all.
  expect(await lookAt("08T21:30", doze)).toEqual([undefined, "missing"]);
  expect(await lookAt("08T21:40", doze, before)).toEqual([410, "complete"]);
  // The ring tells the same two sleeps as the evening before, and just the clock has moved on. The
  // 410 minutes stay on show, but the new target night has no more than the doze and is therefore
  // a fragment.
  expect(await lookAt("09T07:30", doze, before)).toEqual([410, "fragment"]);
  expect(await lookAt("09T19:00", doze, before)).toEqual([410, "fragment"]);
});

it("judges no night by its first hours, until the ring says that it was all", async () => {
  const firstHours = slept(HOME, "08T22:30 09T00:10");
  const lookAt = async (time: string, ...nights: DeviceSleepNight[]) => {
    goTo(HOME, time);
    app.ring.nights = nights;
    // A look without nights stands for opening the app without a pull, so the app has to judge by
    // what it already holds.
    if (nights.length) await app.pullSleepData();
    await app.settle();
    const { lastNight, allRecords, shouldPromptSync } = app.buildConsumptionSleepState();
    return [lastNight?.nightDate.slice(5), lastNight?.durationMinutes, allRecords.length, shouldPromptSync];
  };
  const before = slept(HOME, "07T23:00 08T05:50");
  await app.addUserDevice(RING);
  expect(await lookAt("08T07:30", before)).toEqual(["06-08", 410, 1, false]);
  // At 00:20 the 100 minutes since 22:30 may be just the beginning, so the night before stays on
  // show and no second record appears.
  expect(await lookAt("09T00:20", firstHours, before)).toEqual(["06-08", 410, 1, false]);
  expect(await lookAt("09T07:30")).toEqual(["06-08", 410, 1, true]);
  // Told again in the morning, the same 100 minutes now count as the night of 06-09. Ten minutes
  // later a piece of 360 minutes follows, and the two make 460 in one record, so the count stays
  // at 2.
  expect(await lookAt("09T07:40", firstHours, before)).toEqual(["06-09", 100, 2, false]);
  expect(await lookAt("09T07:50", slept(HOME, "09T01:00 09T07:00"), firstHours, before)).toEqual([
    "06-09",
    460,
    2,
    false,
  ]);
});
