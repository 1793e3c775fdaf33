// @vitest-environment jsdom
import { act, fireEvent, render, renderHook, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, it, vi } from "vitest";
import { validatePhone } from "./loginActions";
import { PhoneCodeFields } from "./PhoneCodeFields";
import { useSmsCode } from "./useSmsCode";

const nothing = () => undefined;

function Fields() {
  const [phone, setPhone] = useState("");
  const idle = { onCode: nothing, onRequestCode: nothing, editable: true, isRequesting: false, secondsLeft: 0 };
  return <PhoneCodeFields phone={phone} onPhone={setPhone} code="" {...idle} />;
}

it("takes a number as it is pasted or filled in", () => {
  render(<Fields />);
  const field = screen.getByLabelText("手机号") as HTMLInputElement;
  expect(field.maxLength).toBeGreaterThanOrEqual("+86 138-0013-8000".length);
  for (const text of ["138 0013 8000", "+86 138-0013-8000", "138001380009"]) {
    fireEvent.change(field, { target: { value: text } });
    expect(field.value).toBe("13800138000");
  }
  // Others stay whole, and are none of the mainland: +1 415… isn't 141….
  for (const text of ["0755-8888 1234", "+852 9123 4567", "0912 345 678", "+1 415 555 0132"]) {
    fireEvent.change(field, { target: { value: text } });
    expect([field.value, validatePhone(field.value)]).toEqual([text.replace(/[ -]/g, ""), false]);
  }
});

it("counts the seconds too that its user spent among his messages", () => {
  vi.useFakeTimers();
  const { result } = renderHook(useSmsCode);
  const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms));
  act(() => result.current.countDownFrom(60));
  pass(10_000);
  expect(result.current.secondsLeft).toBe(50);
  // The phone holds the timers of an app that is left.
  vi.setSystemTime(Date.now() + 40_000);
  pass(1000);
  expect(result.current.secondsLeft).toBe(9);
  pass(9000);
  expect(result.current.secondsLeft).toBe(0);
  vi.useRealTimers();
});
