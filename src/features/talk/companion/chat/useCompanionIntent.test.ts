// @vitest-environment jsdom
import { renderHook } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { emitCompanionIntent } from "@/features/talk/intents";
import { useCompanionIntent } from "./useCompanionIntent";

const toasts = vi.hoisted(() => [] as string[]);
vi.mock("@/ui/Toast", () => ({ showToast: (text: string) => toasts.push(text) }));

it.each([
  ["says at once what another page asks", { canChat: true, isAnswering: false }, "said"],
  ["leaves it ready to be sent while Velmo answers", { canChat: true, isAnswering: true }, "written"],
  ["and while she sleeps", { canChat: false, isAnswering: false }, "written"],
])("%s", (_, velmo, expected) => {
  const done: [string, string | undefined][] = [];
  emitCompanionIntent({ initialMessage: "帮我看看这周" });
  renderHook(() =>
    useCompanionIntent({
      ...{ isActive: true, isReady: true, ...velmo },
      ...{ onCarryOut: vi.fn(), insertTool: vi.fn(), onForceWake: vi.fn() },
      sendMessage: (text) => done.push(["said", text]),
      onWriteNote: (text) => done.push(["written", text]),
    }),
  );
  expect(done).toEqual([[expected, "帮我看看这周"]]);
});

it("says when she will open a tool that was asked for while she sleeps", () => {
  const insertTool = vi.fn();
  emitCompanionIntent({ openTool: "dream_standin" });
  const { rerender } = renderHook(
    (canChat: boolean) =>
      useCompanionIntent({
        ...{ isActive: true, isReady: true, isAnswering: false, canChat, insertTool },
        ...{ onCarryOut: vi.fn(), onForceWake: vi.fn(), sendMessage: vi.fn(), onWriteNote: vi.fn() },
      }),
    { initialProps: false },
  );
  expect([insertTool.mock.calls, toasts]).toEqual([[], ["Velmo还睡着，傍晚 5 点后醒来就打开"]]);
  rerender(true);
  expect(insertTool).toHaveBeenCalledExactlyOnceWith("dream_standin");
});
