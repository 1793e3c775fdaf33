// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { AccountSettingsScreen } from "./AccountSettingsScreen";
import { fetchAccountProfile } from "./accountProfile";

const alert = vi.hoisted(() => vi.fn());
vi.mock("@/platform/alert", () => ({ alert }));

vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));
vi.mock("./accountProfile", () => ({ fetchAccountProfile: vi.fn() }));
vi.mock("./session", async (original) => ({
  ...(await original<typeof import("./session")>()),
  isApiEnabled: () => true,
  getApiSubjectType: async () => "user",
}));

const profile = { userId: "a", nickname: null, wechatBound: false };

it.each([
  ["without a network it says so, and offers no second one", null, "网络异常，暂时读不到"],
  ["one that is bound is shown", { ...profile, phone: "138****8000" }, "138****8000"],
  ["one that is missing can be bound", { ...profile, phone: null }, "绑定手机号"],
])("the account's number: %s", async (_name, answer, text) => {
  vi.mocked(fetchAccountProfile).mockResolvedValue(answer);
  await act(async () => void render(<AccountSettingsScreen onBack={() => undefined} />));
  expect(screen.getByText(text)).toBeDefined();
  expect(screen.queryByText("绑定手机号") !== null).toBe(text === "绑定手机号");
});

it("names what is earned and not claimed before the user logs out", async () => {
  vi.mocked(fetchAccountProfile).mockResolvedValue({ ...profile, phone: null });
  const listUnclaimed = async () => ["冥想引导", "助眠音律"];
  await act(async () => void render(<AccountSettingsScreen onBack={() => undefined} listUnclaimed={listUnclaimed} />));
  await act(async () => void fireEvent.click(screen.getByText("退出登录")));
  const farewell = expect.stringMatching(/^「冥想引导」「助眠音律」的奖励还没有领取[\s\S]*同一账号再登录/);
  expect(alert).toHaveBeenLastCalledWith("退出登录", farewell, expect.anything());
});

it.each([
  ["kept", /云端留着一份/, /继续云端同步/],
  ["paused", /新睡眠记录没有存到云端/, /恢复睡眠档案同步/],
  ["none", /换手机登录看不到它们.以前存过的还在账号里/, /^云端同步关着时[\s\S]*数据授权/],
] as const)("promises no more of the cloud than it holds: %s", async (cloudCopy, caption, farewell) => {
  await act(async () => void render(<AccountSettingsScreen onBack={() => undefined} cloudCopy={cloudCopy} />));
  expect(screen.getByText(caption)).toBeDefined();
  await act(async () => void fireEvent.click(screen.getByText("退出登录")));
  expect(alert).toHaveBeenLastCalledWith("退出登录", expect.stringMatching(farewell), expect.anything());
});
