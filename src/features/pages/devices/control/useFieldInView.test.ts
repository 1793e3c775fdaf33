// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, renderHook } from "@testing-library/react";
import { Dimensions } from "react-native";
import { expect, it, vi } from "vitest";
import { useFieldInView } from "./useFieldInView";

it("brings a field above the keyboard, which may rise before the field or after it says where it stands", () => {
  const { result } = renderHook(useFieldInView);
  const scrollTo = vi.fn();
  Object.assign(result.current.scroll.ref, { current: { scrollTo } });
  const field = { windowY: Dimensions.get("window").height - 100, height: 48 };
  /** Handed to the field when it was drawn. */
  const { ensureFieldVisible } = result.current;
  act(() => phone.keyboard.show(300));
  ensureFieldVisible(field);
  act(phone.keyboard.hide);
  ensureFieldVisible(field);
  act(() => phone.keyboard.show(300));
  // It ends 52 above the window's end, and the keyboard with the system's bar takes 348: 24 stay free between them.
  expect(scrollTo.mock.calls).toEqual([[{ y: 320, animated: true }], [{ y: 320, animated: true }]]);
});
