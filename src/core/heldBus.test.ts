/*
 * Follows one request from `emit` to `consume`, past a listener that came late.
 */
import { expect, it, vi } from "vitest";
import { createHeldBus } from "./heldBus";

it("holds the newest request for a late listener until it is consumed", () => {
  const bus = createHeldBus<{ text: string }>();
  bus.emit({ text: "first" });
  bus.emit({ text: "second" });
  const heard = vi.fn();
  bus.subscribe(heard)();
  expect(heard).toHaveBeenCalledExactlyOnceWith({ text: "second" });
  const copy = bus.peek();
  // `peek` gave a copy, so this change must not reach the held request that `consume` returns
  // next.
  if (copy) copy.text = "changed";
  expect(bus.consume()).toEqual({ text: "second" });
  expect(bus.consume()).toBeNull();
  bus.subscribe(heard);
  expect(heard).toHaveBeenCalledOnce();
});
