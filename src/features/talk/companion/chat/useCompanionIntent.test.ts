// @vitest-environment jsdom
import { cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { emitCompanionIntent } from "@/features/talk/intents";
import { useCompanionIntent } from "./useCompanionIntent";

afterEach(cleanup);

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
