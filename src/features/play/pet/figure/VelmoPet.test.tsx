// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { updatePrivacyConsent } from "@/features/user/consent/consentStore";
import { earnEnergyLocal } from "@/features/user/energy/energyAccount";
import { getEnergyAccount } from "@/features/user/energy/energyStore";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import type { PetInvite } from "../invites/rules";
import VelmoPet from "./VelmoPet";

/**
 * The mock factories below are hoisted above the imports, so what they share with the tests has to
 * be hoisted as well; a plain const wouldn't be set yet.
 */
const seen = vi.hoisted(() => ({ pages: [] as unknown[], toasts: [] as string[], invite: null as unknown }));
vi.mock("@/ui", async (original) => ({
  ...(await original<object>()),
  // A page opened with a place is kept as an array, one opened by name alone as the bare name.
  openPage: (...page: unknown[]) => void seen.pages.push(page.length > 1 ? page : page[0]),
  showToast: (text: string) => void seen.toasts.push(text),
}));
// Reads `seen.invite` at each call, so a test can withdraw an invitation between Velmo saying it
// and the user following it.
vi.mock("../invites/currentInvite", () => ({ readCurrentPetInvite: async () => seen.invite }));

const METRICS = { frame: { x: 0, y: 0, width: 390, height: 844 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };
const view = (activeTab: string) => (
  <SafeAreaProvider initialMetrics={METRICS}>
    <VelmoPet activeTab={activeTab} />
  </SafeAreaProvider>
);
const HARVEST: PetInvite = { id: "garden_harvest", text: "露水可以采了。", action: "garden" };
/**
 * The async advance also lets promises settle between timers; pass(0) is enough to finish a read
 * that a press or a render has begun.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const velmo = () => screen.getByRole("button", { name: "Velmo" });
const place = () =>
  velmo()
    .style.transform.match(/-?[\d.]+/g)
    ?.map((part) => Math.round(Number(part)));

/** Takes her, and carries her by so much. */
function grab(x = 0, y = 0) {
  fireEvent.mouseDown(velmo(), { button: 0, buttons: 1, clientX: 200, clientY: 300 });
  if (x || y) fireEvent.mouseMove(velmo(), { buttons: 1, clientX: 200 + x, clientY: 300 + y });
}
const letGo = () => fireEvent.mouseUp(velmo());

async function open(clock: string, tab = "home") {
  vi.setSystemTime(new Date(`2026-03-10T${clock}:00+08:00`));
  const shown = render(view(tab));
  await pass(0);
  // Rerendering keeps the same VelmoPet mounted, so her resting place and her last invitation
  // outlive the change of tab.
  return (next: string) => shown.rerender(view(next));
}

beforeEach(async () => {
  vi.useFakeTimers();
  // Assigned into the same object, because the mocks hold on to `seen` itself.
  Object.assign(seen, { pages: [], toasts: [], invite: null });
  for (const [side, value] of Object.entries({ clientWidth: 390, clientHeight: 844 })) {
    // jsdom lays nothing out and gives 0 for both sides; the resize below makes the new size
    // count.
    Object.defineProperty(document.documentElement, side, { value, configurable: true });
  }
  window.dispatchEvent(new Event("resize"));
  // Long before the tests' clock, so that Velmo keeps her hours of sleep instead of being up for a
  // new user.
  await updatePrivacyConsent({ onboardingAt: "2026-01-01T00:00:00.000Z" });
});
afterEach(() => {
  vi.useRealTimers();
  setPlanModeForTests(null);
});

it("takes a tap as a wish to talk, a long one for her menu, and goes where she has invited to", async () => {
  await open("20:00");
  grab();
  letGo();
  await pass(1000);
  grab();
  await pass(500);
  letGo();
  await pass(0);
  // The menu opens at her middle: 330 + 24 = 354 across and 379.8 + 24 = 403.8 down.
  expect(seen.pages).toEqual(["petChat", ["petMenu", { x: 354, y: expect.closeTo(404, 0) }]]);
  // Set between two looks of useInvite: the tap finds it only because it reads the invitation
  // itself.
  seen.invite = HARVEST;
  grab();
  letGo();
  await pass(0);
  expect(seen.pages.slice(2)).toEqual(["garden"]);
});

it("says an invitation only where she is seen, and opens nothing that is done by then", async () => {
  seen.invite = HARVEST;
  const show = await open("20:00", "devices");
  // Long enough for two rounds of the 90-second look, had it been running behind this tab.
  await pass(200_000);
  expect(screen.queryByText(HARVEST.text)).toBeNull();
  show("home");
  await pass(0);
  const line = screen.getByText(HARVEST.text);
  // Whoever was about to press what it covers doesn't press the invitation.
  const touches = () => getComputedStyle(line.closest('[tabindex="-1"]') as Element).pointerEvents;
  await pass(500);
  expect(touches()).toBe("none");
  await pass(200);
  expect(touches()).not.toBe("none");
  seen.invite = null;
  fireEvent.click(line);
  await pass(0);
  expect([screen.queryByText(HARVEST.text), seen.pages]).toEqual([null, []]);
  // A slow hand only ever gets the menu: what Velmo invites to stands there, too.
  seen.invite = HARVEST;
  await pass(90_000);
  grab();
  await pass(500);
  letGo();
  expect(seen.pages).toEqual([["petMenu", expect.objectContaining({ invitation: HARVEST.text })]]);
});

it("takes back what she said once it is done", async () => {
  const show = await open("20:00");
  // Moves the clock without firing a timer; the look that finds the invitation comes with the 90
  // seconds passed below.
  vi.setSystemTime(new Date("2026-03-12T20:00:00+08:00"));
  seen.invite = HARVEST;
  await pass(90_000);
  screen.getByText(HARVEST.text);
  seen.invite = null;
  // Leaving and returning starts a fresh look at once, which finds the invitation gone and takes
  // the line back.
  show("devices");
  show("home");
  await pass(0);
  expect(screen.queryByText(HARVEST.text)).toBeNull();
});

it("rests where she was let go, also when the tab changes under the finger", async () => {
  const show = await open("20:00");
  grab(-325);
  letGo();
  await pass(2000);
  // 330 − 325 = 5 lies within 30 of the left side, so she slides to −28 and 20 points of her stay
  // visible.
  expect(place()).toEqual([-28, 380]);
  grab(150, 100);
  // Hiding her ends the drag as a drop where the finger had her: −28 + 150 = 122 across, 379.8 +
  // 100 ≈ 480 down.
  show("devices");
  await pass(0);
  show("home");
  await pass(4000);
  expect(place()).toEqual([122, 480]);
  // Velmo is awake again: the next tap finds her.
  grab();
  letGo();
  await pass(0);
  expect(seen.pages).toEqual(["petChat"]);
});

it("is woken by a shake for energy while she sleeps, and says the price where nobody sees her", async () => {
  await earnEnergyLocal(10, "打卡");
  await open("13:00", "devices");
  await act(async () => phone.accelerometer.shake());
  await pass(0);
  expect([getEnergyAccount().balance, seen.toasts]).toEqual([5, ["Velmo被摇醒了（-5⚡），10 分钟后会再睡过去"]]);
  cleanup();
  // In the user's first days Velmo is up anyway.
  await pass(600_000);
  await updatePrivacyConsent({ onboardingAt: "2026-03-09T00:00:00.000Z" });
  await open("13:00");
  await act(async () => phone.accelerometer.shake());
  await pass(0);
  expect(getEnergyAccount().balance).toBe(5);
});
