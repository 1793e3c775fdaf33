/*
 * Checks the pure parts of the practice with plain numbers: the breath and its closing lines, the
 * reading of a submitted config, the light's way and the drawn body. No session, timer or screen
 * is started, so nothing has to be mocked. The last case reads a drawing by a relative path, so
 * the working directory must be the one that holds the assets folder.
 */
import { readFileSync } from "node:fs";
import { describe, expect, it } from "vitest";
import { bodyCurvePathD, pointOnBodyCurve, SCAN_STATIONS, scanPathState, shouldWaitForFinger } from "./bodyScanPath";
import { BODY_SILHOUETTE_D } from "./bodySilhouette";
import {
  breathCycleState,
  clampMeditationDuration,
  formatRemainClock,
  meditationResultCopy,
  qualifiesForMeditationEvidence,
} from "./breathTimeline";
import { parseMeditationSubmit } from "./parseMeditationSubmit";
import { containViewBoxLayout, touchToViewBox, viewBoxDistanceToPx } from "./viewBox";

describe("the breath", () => {
  // The rows sit on the edges of the phases: 4000 is already the hold and 11,000 already the
  // exhale. -1000 counts as 18,000, which is 7000 of 8000 ms into the exhale, so 0.875; the scale
  // is then 1 - 0.48 × 0.96875 = 0.535.
  it.each([
    [0, "inhale", 0, 0.52],
    [2000, "inhale", 0.5, 0.76],
    [4000, "hold", 0, 1],
    [11_000, "exhale", 0, 1],
    [15_000, "exhale", 0.5, 0.76],
    [19_000, "inhale", 0, 0.52],
    [-1000, "exhale", 0.875, 0.535],
  ])("at %i ms", (elapsed, phase, phaseProgress, scale) => {
    const state = breathCycleState(elapsed);
    expect(state).toMatchObject({ phase, phaseProgress });
    expect(state.scale).toBeCloseTo(scale, 6);
  });

  it("counts down in whole seconds, begun ones included", () => {
    // 59,999 ms rounds up to 60 seconds and so reads 1:00, while a negative rest stops at 0:00.
    expect([300_000, 61_001, 59_999, 0, -5].map(formatRemainClock)).toEqual(["5:00", "1:02", "1:00", "0:00", "0:00"]);
  });

  it("ends with a line that says what was done", () => {
    expect(meditationResultCopy(89_999, true)).toBe("先到这里。下次待满一分半，我会记一笔。");
    // NaN fails the threshold comparison and so gets the line for a short session.
    expect(meditationResultCopy(Number.NaN, true, "scan")).toBe("先到这里。下次待满一分半，我会记一笔。");
    // 90 seconds are 1.5 minutes, and Math.round takes the half up to 2.
    expect(meditationResultCopy(90_000, true)).toBe("今晚跟Velmo一起呼吸了 2 分钟。灯灭了。");
    expect(meditationResultCopy(90_500, false)).toBe("呼吸了 91 秒。先到这里。");
    expect(meditationResultCopy(125_400, false, "scan")).toBe("扫了 125 秒。先到这里。");
    expect(meditationResultCopy(180_000, true, "scan")).toBe("今晚扫了一遍。光停在胸口。");
    expect([89_999, 90_000].map(qualifiesForMeditationEvidence)).toEqual([false, true]);
  });
});

describe("what a session runs from", () => {
  const lamp = (durationMinutes: number) => ({ play: "lamp", durationMinutes, voice: true, haptic: true });
  // The padded serial number and the blank name are deliberate: the expected target has the one
  // trimmed and the other replaced by a default.
  const pillow = { sn: " P1 ", productKey: "qel_ip", deviceName: " " };
  const target = { sn: "P1", productKey: "qel_ip", deviceName: "智能枕" };

  // Each row pairs a submission with the config it must yield. A bare number, numeric string or
  // play name works as shorthand. Switches count only as real booleans: voice 0 leaves the voice
  // on, and pillow 1 leaves the pillow out. The scan drops a pillow even when its target is valid.
  it.each([
    [null, lamp(5)],
    [Number.NaN, lamp(5)],
    [2, lamp(3)],
    [3.5, lamp(5)],
    [9, lamp(8)],
    ["4", lamp(5)],
    ["8", lamp(8)],
    ["scan", { ...lamp(5), play: "scan" }],
    [{}, lamp(5)],
    [
      { play: "scan", durationMinutes: "8", voice: 0, haptic: false },
      { ...lamp(8), play: "scan", haptic: false },
    ],
    [{ durationMinutes: -2 }, lamp(3)],
    [
      { pillow: true, pillowTarget: pillow },
      { ...lamp(5), pillow: true, pillowTarget: target },
    ],
    [
      { pillow: true, pillowTarget: pillow, play: "scan" },
      { ...lamp(5), play: "scan" },
    ],
    [{ pillow: true, pillowTarget: { ...pillow, sn: " " } }, lamp(5)],
    [{ pillow: true, pillowTarget: { ...pillow, productKey: "qel_ib" } }, lamp(5)],
    [{ pillow: true, pillowTarget: null }, lamp(5)],
    [{ pillow: 1, pillowTarget: pillow }, lamp(5)],
  ])("%o", (submitted, config) => {
    // Strict equality also fails on a key that is present but undefined, so a config without a
    // pillow must lack both pillow keys.
    expect(parseMeditationSubmit(submitted)).toStrictEqual(config);
  });

  it("snaps to the offered lengths", () => {
    expect([-1, 3, 4, 7, 8, 60].map(clampMeditationDuration)).toEqual([3, 3, 5, 5, 8, 8]);
  });
});

describe("the way of the light", () => {
  const FIVE = 300_000;

  it("has its stations where the body has them", () => {
    // Shares of the whole curve, station by station. Moving one station alters the total length,
    // so the other fractions shift with it.
    const fractions = [0, 0.0386, 0.0976, 0.1716, 0.2607, 0.3815, 0.5249, 0.6164, 0.8082, 0.8672, 1];
    for (const [index, { t }] of SCAN_STATIONS.entries()) expect(t).toBeCloseTo(fractions[index]!, 4);
    expect(SCAN_STATIONS[6]!.x).toBeCloseTo(35, 6);
    expect(SCAN_STATIONS[6]!.y).toBeCloseTo(36, 6);
    // Values outside 0 to 1 are clamped to the toes and the chest.
    expect(pointOnBodyCurve(-1)).toEqual({ x: 34.9, y: 139.5 });
    expect(pointOnBodyCurve(2)).toEqual({ x: 49.2, y: 48 });
    expect(bodyCurvePathD()).toMatch(/^M 34\.9 139\.5( C( \d+(\.\d+)?){6}){10}$/);
  });

  // At 150,000 ms the light is still walking but already bears the name of the shoulders, which it
  // reaches at about 153.8 s. 155,000 falls inside the 2800 ms pause there.
  it.each([
    [-5, "toes-l", "脚趾", false, false],
    [0, "toes-l", "脚趾", false, false],
    [150_000, "shoulders", "肩膀", false, false],
    [155_000, "shoulders", "肩膀", true, false],
    [200_000, "chest", "胸口", false, false],
    [299_000, "rest", "胸口", true, false],
    [FIVE, "rest", "胸口", true, true],
  ])("at %i ms of five minutes", (elapsed, stationId, label, inPause, done) => {
    expect(scanPathState(elapsed, FIVE)).toMatchObject({ stationId, label, inPause, done });
  });

  it("arrives when it should and never leaps", () => {
    // Seconds at which each station after the toes is reached, pauses included: the jaw at 256.9,
    // its 2.8 s rest and a walk of 38.9 s make 298.6.
    const arrivals = [11.3, 28.6, 50.3, 76.4, 111.8, 153.8, 183.4, 239.6, 256.9, 298.6];
    for (const [index, seconds] of arrivals.entries()) {
      const { x, y } = scanPathState(seconds * 1000, FIVE);
      expect(Math.hypot(x - SCAN_STATIONS[index + 1]!.x, y - SCAN_STATIONS[index + 1]!.y)).toBeLessThan(0.05);
    }
    let last = scanPathState(0, FIVE);
    // Steps of 16 ms are about one display frame. The light covers some 0.011 units in each on
    // average and twice that in the middle of a leg, so 0.05 leaves room and still catches a leap.
    for (let elapsed = 0; elapsed <= FIVE; elapsed += 16) {
      const next = scanPathState(elapsed, FIVE);
      expect(Math.hypot(next.x - last.x, next.y - last.y)).toBeLessThan(0.05);
      last = next;
    }
  });

  it("waits only for a finger that has followed it", () => {
    const waits = (everFollowed: boolean, touching: boolean, distancePx: number | null) =>
      shouldWaitForFinger({ everFollowed, touching, distancePx });
    // Exactly 80 px lets the light go on and 80.1 stops it. Before the first following, even 500
    // px doesn't matter.
    expect([waits(false, false, null), waits(false, true, 500), waits(true, true, 80)]).toEqual([false, false, false]);
    expect([waits(true, false, 0), waits(true, true, 80.1), waits(true, true, null)]).toEqual([true, true, true]);
  });

  it("finds a touch on a drawing that stands in the middle of its box", () => {
    // At a scale of 3, a touch at 150 px lies at 50 units. A box 400 px wide has 100 to spare, 50
    // on each side, and a distance of 3 and 4 units is 5 units, or 15 px.
    expect(touchToViewBox(150, 150, 300, 450)).toEqual({ x: 50, y: 50 });
    expect(containViewBoxLayout(400, 450)).toEqual({ scale: 3, offsetX: 50, offsetY: 0 });
    expect(viewBoxDistanceToPx(3, 4, 300, 450)).toBe(15);
  });

  it("runs inside the drawn body, which is closed and the same on both sides", () => {
    // Thirteen curves down one side, thirteen up the other, and one across the neck.
    expect(BODY_SILHOUETTE_D.match(/C/g)).toHaveLength(27);
    const numbers = BODY_SILHOUETTE_D.match(/-?\d+(\.\d+)?/g)!.map(Number);
    const points = numbers.flatMap((x, index) => (index % 2 ? [] : [`${x.toFixed(2)} ${numbers[index + 1]}`]));
    // 98.4 is twice the middle line at 49.2, so subtracting x from it mirrors a point.
    const mirrored = numbers.flatMap((x, index) =>
      index % 2 ? [] : [`${(98.4 - x).toFixed(2)} ${numbers[index + 1]}`],
    );
    // Sets, because the mirrored outline runs the other way round and repeats its first point.
    expect(new Set(mirrored)).toEqual(new Set(points));
    expect(points[0]).toBe(points.at(-1));
    // The drawing must contain this very path text, so a change to the outline has to be made in
    // both places.
    expect(readFileSync("assets/art/meditation-body-mannequin.svg", "utf8")).toContain(BODY_SILHOUETTE_D);
  });
});
