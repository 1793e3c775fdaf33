import type { ComponentRef, RefObject } from "react";
import type { View } from "react-native";
import { createLog } from "@/core/log";
import { alert } from "./alert";
import { savePicture } from "./pictureFile";

const log = createLog("capture");

type ViewRef = RefObject<ComponentRef<typeof View> | null>;

/** Some browsers cannot tell when they are idle. */
const whenIdle = globalThis.requestIdleCallback ?? setTimeout;

/** A card must be laid out and painted before it is captured. */
async function drawn(): Promise<void> {
  await new Promise((resolve) => whenIdle(resolve));
  await new Promise((resolve) => requestAnimationFrame(resolve));
}

/** Turns a drawn view into a PNG file for sharing; answers its place, or null after telling the user. */
export async function captureViewToImageFile(view: ViewRef, prefix = "velmo_share"): Promise<string | null> {
  if (!view.current) {
    alert("分享", "图片尚未就绪，请稍后再试");
    return null;
  }
  try {
    await drawn();
    return await savePicture(view, `${prefix}_${Date.now()}.png`);
  } catch (failure) {
    log.warn("no picture", failure);
    alert("分享", "生成图片失败，请重试");
    return null;
  }
}

export const captureAndSharePortrait = async (view: ViewRef): Promise<boolean> =>
  (await captureViewToImageFile(view, "velmo_portrait")) !== null;
