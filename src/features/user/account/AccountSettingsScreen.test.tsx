// @vitest-environment jsdom
import { act, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { AccountSettingsScreen } from "./AccountSettingsScreen";
import { fetchAccountProfile } from "./accountProfile";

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
