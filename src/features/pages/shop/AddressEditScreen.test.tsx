// @vitest-environment jsdom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import AddressEditScreen from "./AddressEditScreen";

vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));

it.each([
  ["+86 138 0013 8000", "13800138000", true],
  ["021-6473 1234", "02164731234", false],
  ["+852 9123 4567", "+85291234567", false],
])("takes %s whole, and says which numbers an address can have", (pasted, phone, isValid) => {
  render(<AddressEditScreen visible onClose={() => undefined} />);
  const field = screen.getByLabelText<HTMLInputElement>("手机号");
  expect(field.maxLength).toBeGreaterThanOrEqual(pasted.length);
  fireEvent.change(field, { target: { value: pasted } });
  expect([field.value, screen.queryByText("请输入 11 位手机号") === null]).toEqual([phone, isValid]);
});
