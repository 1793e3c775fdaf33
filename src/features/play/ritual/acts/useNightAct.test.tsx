// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { OWN_LINE_CARD } from "@/features/mind/seeds/cards";
import { updatePrivacyConsent } from "@/features/user/consent/consentStore";
import { actScriptOf } from "./script";
import { useNightAct } from "./useNightAct";

/**
 * The factory of vi.mock is moved above the imports, so the spy has to come from vi.hoisted to
 * exist by then. It resolves to true, which the hook takes for danger.
 */
const hearWithSecondEar = vi.hoisted(() => vi.fn(async () => true));
vi.mock("@/features/talk/chat/routing/secondEar", () => ({ hearWithSecondEar }));

// With the consent, one call reports danger and the act falls back to "pick". Without it there are
// no calls, and the act stays at "drop".
it.each([
  [true, 1, "pick"],
  [false, 0, "drop"],
])("lets the server hear a sealed line only where it goes there anyway: %s", async (cloudHealthSync, asked, phase) => {
  hearWithSecondEar.mockClear();
  await updatePrivacyConsent({ cloudHealthSync });
  const { result } = renderHook(() => useNightAct(actScriptOf("E01")!));
  act(() => result.current.pick(OWN_LINE_CARD));
  act(() => result.current.write("灯都关了就好了", "灯都关了就好了"));
  await act(async () => result.current.take());
  expect([hearWithSecondEar.mock.calls.length, result.current.phase]).toEqual([asked, phase]);
});
