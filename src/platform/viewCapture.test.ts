/*
 * Checks that a captured card answers the place of a named PNG, and that a missing view or a
 * failed save ends in null and an alert. The alert and the file writer are mocks, so only the
 * capture's own steps run.
 */
import type { ComponentRef } from "react";
import type { View } from "react-native";
import { beforeEach, expect, it, vi } from "vitest";
import { alert } from "./alert";
import { savePicture } from "./pictureFile";
import { captureAndSharePortrait, captureViewToImageFile } from "./viewCapture";

vi.mock("./alert");
vi.mock("./pictureFile");
const card = { current: {} as ComponentRef<typeof View> };

beforeEach(() => {
  vi.resetAllMocks();
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  // A capture waits for a frame before it saves; this stub grants one as a microtask, with no
  // screen needed.
  vi.stubGlobal("requestAnimationFrame", (draw: () => void) => queueMicrotask(draw));
});

it("captures a drawn card under its own name", async () => {
  vi.mocked(savePicture).mockImplementation(async (_view, name) => `file:///cache/${name}`);
  // The digits are Date.now() in milliseconds, 13 of them until the year 2286.
  expect(await captureViewToImageFile(card, "velmo_dream")).toMatch(/^file:\/\/\/cache\/velmo_dream_\d{13}\.png$/);
  expect(await captureAndSharePortrait(card)).toBe(true);
  expect(alert).not.toHaveBeenCalled();
});

it("tells the user when there is no card yet, and when the phone fails", async () => {
  expect(await captureViewToImageFile({ current: null })).toBeNull();
  expect(alert).toHaveBeenLastCalledWith("分享", "图片尚未就绪，请稍后再试");
  vi.mocked(savePicture).mockRejectedValue(new Error("no room"));
  expect(await captureViewToImageFile(card)).toBeNull();
  expect(alert).toHaveBeenLastCalledWith("分享", "生成图片失败，请重试");
});
