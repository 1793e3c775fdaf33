// @vitest-environment jsdom

import { phone } from "@simulator/phone";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { IotSnScanModal } from "./IotSnScanModal";

// The real hook throws without a provider around it, and these tests render none.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));

/**
 * Filled across openings and never emptied, so the expected lists are cumulative.
 */
const scanned: string[] = [];
const scanner = (visible: boolean) => (
  <IotSnScanModal visible={visible} onClose={() => {}} onScanned={(sn) => scanned.push(sn)} />
);
/**
 * An empty async `act` lets pending promises and their state updates finish before the next check.
 */
const settle = () => act(async () => {});
const hasFailed = () => screen.queryByText("未识别到有效 SN，请对准机身二维码") !== null;

/** What the camera sees, one after another. */
async function show(...codes: string[]) {
  // The codes follow each other with no await between them, so a second one can come right behind
  // the first.
  await act(async () => {
    for (const value of codes) {
      const field = screen.getByLabelText("二维码内容");
      fireEvent.change(field, { target: { value } });
      fireEvent.keyDown(field, { key: "Enter" });
    }
  });
}

it("tells the first serial number that it reads, once at each opening", async () => {
  const { rerender } = render(scanner(true));
  await settle();
  await show("HELLO");
  expect([scanned, hasFailed()]).toEqual([[], true]);
  // The link yields its `sn` in upper case, AB12CD34. K7Q2M9X4 is valid too, but comes twice after
  // it in the same opening and is passed over.
  await show("https://x.cn/b?sn=ab12cd34", "K7Q2M9X4");
  await show("K7Q2M9X4");
  expect(scanned).toEqual(["AB12CD34"]);
  rerender(scanner(false));
  await settle();
  rerender(scanner(true));
  await settle();
  expect(hasFailed()).toBe(false);
  await show("K7Q2M9X4");
  expect(scanned).toEqual(["AB12CD34", "K7Q2M9X4"]);
});

it("asks for the camera, and after a final refusal leads to the phone's settings", async () => {
  // The first tap asks and gets "blocked", so no link is opened yet; only the second tap goes to
  // the settings.
  Object.assign(phone.camera, { permission: "denied", answer: "blocked" });
  render(scanner(true));
  await settle();
  const allow = () => act(async () => void fireEvent.click(screen.getByRole("button", { name: "授权相机" })));
  await allow();
  expect(phone.links).toEqual([]);
  await allow();
  expect(phone.links).toEqual(["app-settings:"]);
  phone.camera.permission = "granted";
  await act(async () => {
    // The permission has changed outside the modal, which has to notice it on the return to the
    // foreground.
    phone.appState.set("background");
    phone.appState.set("active");
  });
  expect(screen.getByLabelText("二维码内容")).toBeTruthy();
});
