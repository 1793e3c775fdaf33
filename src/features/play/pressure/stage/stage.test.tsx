// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, describe, expect, it, vi } from "vitest";
import { PRESSURE_MONSTERS } from "../monsters";
import { splitOffset } from "./Portrait";
import { SlashPad } from "./SlashPad";
import { isSlash, type TouchPoint } from "./stroke";
import { type Point, resampleTrail, type SlashScar, sparkPositions } from "./trail";

afterEach(() => void vi.restoreAllMocks());

/**
 * Both sets go through the same strokes, so a stroke between the two limits shows which rule
 * decides.
 */
const ROOM = { keeps: 48, shortest: 52, slowest: 0.38 };
const PEST = { keeps: 36, shortest: 28, slowest: 0.28 };

const line = (count: number): Point[] => Array.from({ length: count }, (_, x) => ({ x, y: 2 * x }));

// Fourteen is the default count, so fifteen points are the first to be thinned. Three out of five
// fall on the indexes 0, 2 and 4, where nothing has to be interpolated.
it("thins a trail by its points and keeps both ends", () => {
  expect(resampleTrail(line(14))).toEqual(line(14));
  const thinned = resampleTrail(line(15));
  expect(thinned).toHaveLength(14);
  expect([thinned[0], thinned.at(-1)]).toEqual([line(15)[0], line(15)[14]]);
  expect(resampleTrail(line(5), 3)).toEqual([line(5)[0], line(5)[2], line(5)[4]]);
});

// The line runs to the right, so sparks move only in y: the distances 5, 8.5 and 12 with changing
// sign.
it("throws sparks to both sides, and none off a point", () => {
  const flat = [0, 10, 20, 30, 40].map((x) => ({ x, y: 0 }));
  expect(sparkPositions(flat, 3)).toEqual([
    { x: 10, y: 5 },
    { x: 20, y: -8.5 },
    { x: 30, y: 12 },
  ]);
  // Without a direction the length is 0 and counts as 1, so the offset is 0 instead of NaN.
  const still = flat.map(() => ({ x: 7, y: 7 }));
  expect(sparkPositions(still, 2)).toEqual([still[0], still[0]]);
  expect(sparkPositions([{ x: 1, y: 1 }], 3)).toEqual([]);
});

// Expected are 8.4 at the third cut and 2.4 more for each further one: 27.6 at eleven. The twelfth
// would make 30, but 28 is the ceiling.
it("parts the monster from the third cut on", () => {
  expect([2, 3, 4, 5, 11, 12, 30].map((cuts) => Number(splitOffset(cuts).toFixed(1)))).toEqual([
    0, 8.4, 10.8, 13.2, 27.6, 28, 28,
  ]);
});

/** As fingers drew them on a stage of 300 points: x, y and the milliseconds since the touch. */
const STROKES: Record<string, readonly (readonly [x: number, y: number, ms: number])[]> = {
  "a quick cut": [
    [52, 61, 0],
    [55, 66, 9],
    [74, 92, 17],
    [118, 139, 26],
    [171, 188, 34],
    [214, 221, 42],
    [233, 236, 51],
  ],
  "an arc that ends beside its beginning": [
    [150, 40, 0],
    [205, 62, 17],
    [236, 120, 33],
    [221, 188, 50],
    [160, 222, 67],
    [96, 196, 84],
    [71, 131, 100],
    [98, 68, 117],
    [141, 44, 134],
  ],
  "a short flick": [
    [140, 150, 0],
    [149, 158, 8],
    [164, 171, 17],
    [175, 178, 25],
  ],
  "a slow stroke": [
    [60, 150, 0],
    [75, 151, 90],
    [101, 149, 190],
    [128, 150, 290],
    [151, 152, 400],
  ],
  "a finger that rests": [
    [150, 150, 0],
    [151, 150, 400],
  ],
  "a tap": [[150, 150, 0]],
};
/**
 * Shifted by 5000, as the lift is below, because only the time between touch and lift may count,
 * not where the clock stands.
 */
const trailOf = (name: string): TouchPoint[] => (STROKES[name] ?? []).map(([x, y, at]) => ({ x, y, at: at + 5000 }));

// The flick's way is about 45 points: short of 52, but beyond 28. The slow stroke is long enough
// with 91 points, yet 91 / 410 = 0.22 a millisecond misses both speeds. The arc ends some 10
// points from where it began, so it passes only because the way is summed along the trail.
it.each([
  ["a quick cut", 60, true, true],
  ["an arc that ends beside its beginning", 140, true, true],
  ["a short flick", 33, false, true],
  ["a slow stroke", 410, false, false],
  ["a finger that rests", 420, false, false],
  ["a tap", 40, false, false],
])("%s, on the large stage and on a small one", (name, lifted, inRoom, onPest) => {
  const cuts = [ROOM, PEST].map((rules) => isSlash(trailOf(name), 5000 + lifted, rules, [0, 300]));
  expect(cuts).toEqual([inRoom, onPest]);
});

describe("a finger on the stage", () => {
  const onSlash = vi.fn();
  const onTouching = vi.fn();
  let scarsDrawn = 0;
  const scar = {
    id: "scar-1",
    // Drawing a scar reads its points, so this getter counts the drawings without a mock of the
    // component.
    get points() {
      scarsDrawn += 1;
      return line(5);
    },
  };
  // The mocks are shared by all tests of this group, so each opening clears their calls first.
  function open(isActive = true, scars: readonly SlashScar[] = []) {
    onSlash.mockClear();
    onTouching.mockClear();
    const { art } = PRESSURE_MONSTERS[0]!;
    const pad = (active: boolean) => (
      <SlashPad
        {...{ label: "戳戳兽", art, size: 300, margin: 14, rules: ROOM, onSlash, onTouching, cutCount: 0, scars }}
        isActive={active}
        shattered={false}
      />
    );
    const { rerender, unmount } = render(pad(isActive));
    const node = screen.getByRole("button");
    // jsdom lays nothing out, so the pad's place is given: 328 is the stage of 300 with a margin
    // of 14 on both sides.
    vi.spyOn(node, "getBoundingClientRect").mockReturnValue({ left: 30, top: 200, width: 328, height: 328 } as DOMRect);
    const send = (
      type: string,
      ms: number,
      changed: number[][],
      held: number[][] = type === "touchend" ? [] : changed,
    ) => {
      const touches = (list: number[][]) =>
        list.map(([identifier, x = 0, y = 0]) => {
          // Tests speak in stage coordinates. The stage's corner lies at 30 + 14 = 44 and 200 + 14
          // = 214 on the page.
          const [pageX, pageY] = [x + 44, y + 214];
          return { identifier, pageX, pageY, clientX: pageX, clientY: pageY, target: node, force: 1 };
        });
      const event = new Event(type, { bubbles: true, cancelable: true });
      // An event's timeStamp can't be assigned, so it is defined on the object itself; the speed
      // of a stroke depends on it.
      Object.defineProperty(event, "timeStamp", { value: ms });
      act(
        () => void fireEvent(node, Object.assign(event, { changedTouches: touches(changed), touches: touches(held) })),
      );
    };
    const draw = (name: string, end = "touchend") => {
      const points = STROKES[name] ?? [];
      for (const [index, [x, y, ms]] of points.entries()) send(index ? "touchmove" : "touchstart", ms, [[0, x, y]]);
      const [x = 0, y = 0, ms = 0] = points.at(-1) ?? [];
      // The empty list matters for a touchcancel: by default only a touchend leaves no finger on
      // the screen.
      send(end, ms + 8, [[0, x, y]], []);
    };
    return { send, draw, unmount, setActive: (active: boolean) => rerender(pad(active)) };
  }

  it("cuts where it passes", () => {
    const { draw } = open();
    draw("a quick cut");
    expect(onSlash).toHaveBeenCalledTimes(1);
    // Matched loosely, because the points handed over also carry their time.
    expect(onSlash.mock.calls[0]?.[0]).toMatchObject((STROKES["a quick cut"] ?? []).map(([x, y]) => ({ x, y })));
    draw("a short flick");
    expect(onSlash).toHaveBeenCalledTimes(1);
    expect(onTouching.mock.calls.flat()).toEqual([true, false, true, false]);
  });

  // The count of slow strokes lives in the hook's module and outlasts a render, so this needs a
  // count of 0 at its start. The flick of the test before doesn't raise it, being too short even
  // without a speed limit, and neither do the taps in between.
  it("has patience with a slow hand, and cuts from its third stroke on", () => {
    const { draw } = open();
    const cuts = [1, 2, 3, 4].map(() => {
      draw("a slow stroke");
      draw("a tap");
      return onSlash.mock.calls.length;
    });
    expect(cuts).toEqual([0, 0, 1, 2]);
  });

  it("redraws the trail alone while it moves", () => {
    const { send } = open(true, [scar]);
    send("touchstart", 0, [[0, 20, 20]]);
    const before = scarsDrawn;
    expect(before).toBeGreaterThan(0);
    for (let step = 1; step < 9; step++) send("touchmove", step * 8, [[0, 20 + step * 20, 20]]);
    // One for the scars and one for the trail.
    expect(document.querySelectorAll("svg")).toHaveLength(2);
    expect(scarsDrawn).toBe(before);
  });

  it("cuts nothing when the system takes the touch away, or when nothing is to be cut", () => {
    const { draw, setActive, send } = open();
    draw("a quick cut", "touchcancel");
    expect(document.querySelector("svg")).toBeNull();
    send("touchstart", 0, [[0, 50, 50]]);
    send("touchmove", 20, [[0, 250, 250]]);
    expect(document.querySelector("svg")).not.toBeNull();
    // The stroke itself is still held at this point; only its trail is hidden. The touchend that
    // follows must find the pad inactive and cut nothing, though the stroke was long and fast
    // enough.
    setActive(false);
    expect(document.querySelector("svg")).toBeNull();
    send("touchend", 30, [[0, 250, 250]]);
    expect(onSlash).not.toHaveBeenCalled();
    draw("a quick cut");
    expect(onSlash).not.toHaveBeenCalled();
  });

  it("follows one finger while a second one rests beside it", () => {
    const { send } = open();
    send("touchstart", 0, [[0, 20, 20]]);
    send(
      "touchstart",
      4,
      [[1, 280, 280]],
      [
        [0, 20, 20],
        [1, 280, 280],
      ],
    );
    send(
      "touchmove",
      8,
      [[1, 281, 280]],
      [
        [0, 20, 20],
        [1, 281, 280],
      ],
    );
    send(
      "touchmove",
      30,
      [[0, 90, 20]],
      [
        [0, 90, 20],
        [1, 281, 280],
      ],
    );
    // The other finger stays down, so this is an end without a release, and the stroke must be
    // finished all the same.
    send("touchend", 38, [[0, 90, 20]], [[1, 281, 280]]);
    expect(onSlash).toHaveBeenCalledTimes(1);
    expect(onSlash.mock.calls[0]?.[0].map(({ x }: Point) => x)).toEqual([20, 90]);
    send("touchend", 60, [[1, 281, 280]]);
    expect(onSlash).toHaveBeenCalledTimes(1);
  });

  // The 48 points kept span 1808 to 1996 ms: 188 points of way in 192 ms until the lift. Measured
  // against the whole two seconds, they would seem far too slow. A length of 48 also shows that
  // the speed rule took it, as the way for slow hands would put the first point back in front and
  // make 49.
  it("takes a long wild stroke for a cut, however many points the screen tells", () => {
    const { send } = open();
    send("touchstart", 0, [[0, 40, 150]]);
    // Two seconds to and fro at one point a millisecond, told 240 times a second.
    for (let ms = 4; ms < 2000; ms += 4) send("touchmove", ms, [[0, 40 + Math.abs(200 - (ms % 400)), 150]]);
    send("touchend", 2000, [[0, 240, 150]]);
    expect(onSlash).toHaveBeenCalledTimes(1);
    expect(onSlash.mock.calls[0]?.[0]).toHaveLength(48);
  });

  it("lets the page scroll again when the stage goes under the finger", () => {
    const { send, unmount } = open();
    send("touchstart", 0, [[0, 40, 150]]);
    unmount();
    // No touchend ever comes here, so the false must stem from the unmount.
    expect(onTouching.mock.calls.flat()).toEqual([true, false]);
  });
});
