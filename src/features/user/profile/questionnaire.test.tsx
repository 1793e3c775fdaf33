// @vitest-environment jsdom

import { phone } from "@simulator/phone";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { afterEach, expect, it, vi } from "vitest";
import { createEmptyPersona } from "./personaOptions";
import { applyPersonaFromSync, sleepPersona } from "./personaStore";
import QuestionnairePage from "./QuestionnairePage";

const settle = () => act(async () => void (await new Promise((resolve) => setTimeout(resolve, 20))));
const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));
const giveName = (value: string) => fireEvent.change(screen.getByLabelText("昵称"), { target: { value } });

async function open() {
  const onClose = vi.fn();
  render(
    <SafeAreaProvider>
      <QuestionnairePage visible onClose={onClose} />
    </SafeAreaProvider>,
  );
  await settle();
  return onClose;
}

afterEach(async () => {
  sleepPersona.forget();
  await phone.storage.store.multiRemove(["@velmo_sleep_persona_v1"]);
});

it("says that it remembers only what the phone has kept", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  await open();
  giveName("小夜");
  press("下一步");
  press("下一步");
  phone.storage.faults.writes = true;
  press("完成");
  await settle();
  expect(screen.queryByText("记住了")).toBeNull();
  phone.storage.faults.writes = false;
  press("完成");
  await settle();
  expect(screen.getByText("记住了")).toBeTruthy();
  expect((await sleepPersona.load())?.nickname).toBe("小夜");
});

it.each([
  ["leaves a known user whose answers come late", "", 1],
  ["stays with who has begun to answer", "小", 0],
])("%s", async (_name, typed, closings) => {
  const onClose = await open();
  if (typed) giveName(typed);
  const known = { ...createEmptyPersona(), nickname: "小夜", completedAt: "2026-05-01T00:00:00.000Z" };
  await act(() => applyPersonaFromSync(known, (_, remote) => remote));
  expect(onClose).toHaveBeenCalledTimes(closings);
});
