// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { LoginScreen } from "./LoginScreen";

const loginWithPhoneSms = vi.hoisted(() => vi.fn(async () => ({ ok: true, isNewUser: false })));
vi.mock("react-native-safe-area-context", () => ({
  SafeAreaView: "div",
  useSafeAreaInsets: () => ({ top: 0, bottom: 0 }),
}));
vi.mock("./apiConfig", async (original) => ({ ...(await original<object>()), isApiEnabled: () => true }));
vi.mock("./loginActions", async (original) => ({ ...(await original<object>()), loginWithPhoneSms }));

it("logs in once, however long the way into the app takes", async () => {
  const onGuestEnter = vi.fn();
  render(<LoginScreen onSuccess={() => new Promise(() => {})} onGuestEnter={onGuestEnter} />);
  fireEvent.click(screen.getByRole("checkbox"));
  for (const name of [/^登录/, /^登录/, /暂不登录/]) {
    await act(async () => void fireEvent.click(screen.getByRole("button", { name })));
  }
  expect([loginWithPhoneSms.mock.calls.length, onGuestEnter.mock.calls.length]).toEqual([1, 0]);
});
