// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, it, vi } from "vitest";
import { readSquad } from "@/features/play/social/squad/readSquad";
import { getWeekKey } from "@/features/play/social/squad/squadRules";
import { sleepSquad } from "@/features/play/social/squad/squadStore";
import type { AlertButton } from "@/platform/alert.types";
import { changeFeed, forgetFeed } from "../feed/feedState";
import { SquadCard } from "./SquadCard";
import { SquadSheet } from "./SquadSheet";

/**
 * Vitest lifts vi.mock above the imports, so the state its factories use has to be created by
 * vi.hoisted. The tests steer the fake phone through this object and read from it what was asked
 * and said.
 */
const phone = vi.hoisted(() => ({
  subject: "user",
  answers: {} as Record<string, unknown>,
  asked: [] as string[],
  toasts: [] as string[],
  buttons: [] as AlertButton[],
}));
vi.mock("@/features/user/account/apiConfig", async (load) => ({ ...(await load<object>()), isApiEnabled: () => true }));
vi.mock("@/features/user/account/session", async (load) => ({
  ...(await load<object>()),
  // Read at the time of the call, so a test can turn the user into a guest after the mocks are in
  // place.
  getApiSubjectType: async () => phone.subject,
}));
vi.mock("@/features/user/account/serverCall", async (load) => ({
  ...(await load<object>()),
  // A path without an answer fails like a lost network. A test therefore goes offline by leaving
  // an answer out, and comes back by putting one in.
  async callServer({ path }: { path: string }) {
    phone.asked.push(path);
    const data = phone.answers[path];
    return data ? { ok: true, status: 200, data } : { ok: false, status: 0, error: "network" };
  },
}));
vi.mock("@/ui/Toast", async (load) => ({
  ...(await load<object>()),
  showToast: (text: string) => void phone.toasts.push(text),
}));
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));
vi.mock("@/platform/alert", () => ({
  // No dialog appears; the buttons are kept so that a test can press one by hand.
  alert: (_title: string, _text: string, buttons: AlertButton[]) => void Object.assign(phone, { buttons }),
}));

/** The user stands last. */
function circle(members: number, more: object = {}) {
  // Ids count from 0 but ranks from 1, so the member shown as "#1" has the id "0".
  const leaderboard = Array.from({ length: members }, (_, index) => ({
    ...{ id: `${index}`, alias: `眠友${index}`, avatar: "🌙", rank: index + 1, isMe: index === members - 1 },
    ...{
      contributionCount: 1,
      lastNightCount: 1,
      feedCount: 0,
      estimatedSe: 0,
      followed: false,
      followers: 3,
      following: 0,
    },
  }));
  const joinedAt = new Date().toISOString();
  // The week is taken from the clock, so the circle belongs to the current week on whatever day
  // the tests run.
  const sent = { id: "a", sleepType: "早醒型", weekKey: getWeekKey(), joinedAt, leaderboard, memberCount: members };
  return { ...sent, totalContributions: members, myCount: 1, myRank: members, ...more };
}
/**
 * Sets the server's answer and the store alike. With the store alone, the refresh made on showing
 * would overwrite it with something else or fail.
 */
async function live(sent: object | null) {
  phone.answers["/social/squad/current"] = { squad: sent, joinStatus: sent ? "joined" : "none" };
  // The fixture goes through the same reader as real data, so the store holds the parsed shape and
  // not the raw one.
  const squad = sent && (readSquad(sent) ?? null);
  await sleepSquad.change((state) => ({ ...state, squad, joinStatus: squad ? "joined" : "none" }));
}

const deeds = {
  onClose: vi.fn(),
  onRequireLogin: vi.fn(),
  onOpenMyGalaxy: vi.fn(),
  onShareLastNight() {},
  onPublish() {},
};
/**
 * The asynchronous act lets the refresh started by the effect finish before the test looks at the
 * screen.
 */
const openSheet = () => act(async () => void render(<SquadSheet visible sleepType="早醒型" {...deeds} />));
/** The button stands below what is called the same. */
const press = (name: string) => act(async () => void fireEvent.click(screen.getAllByText(name).at(-1) as HTMLElement));

// The circle's store lives in its module and isn't reset here, which is why each test begins with
// live().
beforeEach(() => {
  cleanup();
  vi.clearAllMocks();
  Object.assign(phone, { subject: "user", answers: {}, asked: [], toasts: [] });
});

it("sends a guest to the login, and asks no server to let him in", async () => {
  await live(null);
  phone.subject = "guest";
  const card = <SquadCard sleepType="早醒型" isActive onOpenDetail={() => {}} onRequireLogin={deeds.onRequireLogin} />;
  await act(async () => void render(card));
  await press("随机加入");
  expect([phone.toasts, deeds.onRequireLogin.mock.calls.length]).toEqual([["请先登录后再加入眠友圈"], 1]);
  // The hook has to stop at the login: a toast alone wouldn't show that the request was held back.
  expect(phone.asked).not.toContain("/social/squad/join");
});

it("invites nobody to join while it can't know of his circle, and makes up no figure of a member", async () => {
  await live(null);
  // Takes away the answer live() has just given, so the refresh fails with no circle in the store.
  // That is the state in which the card offers a reload in place of joining.
  phone.answers = {};
  await act(async () => void render(<SquadCard sleepType="早醒型" isActive onOpenDetail={() => {}} {...deeds} />));
  expect([screen.queryByText("随机加入"), screen.queryByText(/^暂时连不上/)]).toEqual([null, expect.anything()]);
  phone.answers["/social/squad/current"] = { squad: circle(3), joinStatus: "joined" };
  await press("重新加载");
  // The user is last of three, so rank 3 proves that the reload brought in the new circle.
  expect(screen.getByText(/^我的名次 第 3/)).toBeDefined();

  await openSheet();
  await press("#1");
  const postCount = () => screen.getByText("动态").previousSibling?.textContent;
  // Before the feed has loaded, the number of posts is unknown and shows as a dash; a 0 would
  // claim that the member has written nothing.
  expect([postCount(), screen.queryByText("暂无动态")]).toEqual(["—", null]);
  // Once the feed is known to be empty, the same place may say 0 and the empty notice appears.
  await act(async () => changeFeed({ load: "empty" }));
  expect([postCount(), screen.queryByText("暂无动态")]).toEqual(["0", expect.anything()]);
  // The feed's state outlives the test as well, so it is put back for the next ones.
  forgetFeed();
});

// Tests both sides of the limit: 16 members are listed whole, while 17 are cut to the first 15 and
// the user's own row. Only "#16" is hidden then, until the list is unfolded.
it("shows the first, and the user wherever he stands", async () => {
  await live(circle(16));
  await openSheet();
  expect(screen.getAllByText(/^#/)).toHaveLength(16);
  expect(screen.queryByText(/展开全部/)).toBeNull();
  cleanup();
  await live(circle(17));
  await openSheet();
  expect(screen.getAllByText(/^#/).map(({ textContent }) => textContent)).toEqual([
    ...Array.from({ length: 15 }, (_, index) => `#${index + 1}`),
    "#17",
  ]);
  await press("展开全部 17 人");
  expect(screen.getAllByText(/^#/)).toHaveLength(17);
  await press("#17");
  // The row "#17" is the user himself, so it leads to his own page and not to a member's profile.
  expect(deeds.onOpenMyGalaxy).toHaveBeenCalledOnce();
});

it("takes back what the server didn't hear: a follow, and the way out", async () => {
  await live(circle(3));
  await openSheet();
  await press("#1");
  // No answer is set for the follow, so the hoped-for count is shown and then taken back to the
  // fixture's 3, with a toast.
  await press("关注");
  expect([screen.getByText("粉丝").previousSibling?.textContent, phone.toasts]).toEqual([
    "3",
    ["关注操作失败，请稍后重试"],
  ]);
  // The path carries the id "0" of the member ranked first. The 9 differs from a plain 3 + 1,
  // which shows that the server's count replaces the local guess.
  phone.answers["/social/feed/users/0/follow"] = { ok: true, followed: true, followers: 9 };
  await press("关注");
  expect(screen.getByText("粉丝").previousSibling?.textContent).toBe("9");

  // Presses the confirming button kept by the alert mock, found by its exact text.
  const leave = () => act(async () => phone.buttons.find(({ text }) => text === "退出")?.onPress?.());
  await press("退出眠友圈");
  await leave();
  // The first attempt has no answer: the sheet stays open and the user stays in. The second
  // succeeds, closes the sheet once and leaves him blocked for the week.
  expect([deeds.onClose.mock.calls.length, sleepSquad.get().joinStatus]).toEqual([0, "joined"]);
  phone.answers["/social/squad/leave"] = { ok: true };
  await leave();
  expect([deeds.onClose.mock.calls.length, sleepSquad.get().joinStatus]).toEqual([1, "blocked"]);
});

it("calls a week no longer this one, whose share still waits", async () => {
  await live(circle(4, { settled: true, poolOpened: true }));
  const way = { sleepType: "早醒型", onRequireLogin() {}, onOpenDetail() {} };
  await act(async () => void render(<SquadCard isActive {...way} />));
  // Neither "本周" nor an expected share may appear, even though the pool is open, since settled
  // takes precedence.
  screen.getByText("我的名次 第 4 · 1 次 · 已结算");
});
