// @vitest-environment jsdom
import { fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, it } from "vitest";
import { PhoneCodeFields } from "./PhoneCodeFields";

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
});
