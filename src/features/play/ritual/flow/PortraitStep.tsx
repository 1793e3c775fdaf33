/*
 * Sizes the portrait for the window, shows it and hands it out as a PNG. Saving captures the very
 * view on the screen through the picture ref, so the file shows what the user sees.
 */
import { type ComponentRef, useRef } from "react";
import { StyleSheet, View } from "react-native";
import { alert } from "@/platform/alert";
import { shareFile } from "@/platform/share";
import { captureViewToImageFile } from "@/platform/viewCapture";
import { Button, Spacing, useReadingWindow } from "@/ui";
import type { TonightPortrait } from "../tonight/types";
import { Chapter7PortraitWallpaper } from "./Chapter7PortraitWallpaper";

const WIDEST = 360;

/** Tonight's portrait, which can be kept as a picture. */
export function PortraitStep({ portrait, dateLabel }: { portrait: TonightPortrait; dateLabel: string }) {
  const window = useReadingWindow();
  const picture = useRef<ComponentRef<typeof View>>(null);
  const width = Math.min(window.width - 32, WIDEST);
  // The smaller limit wins. In a window of 390 by 844 the width is 358; 1.78 times that would be
  // 637, but 55% of the height allows 464.
  const height = Math.min(Math.round(width * 1.78), Math.round(window.height * 0.55));

  async function save() {
    const file = await captureViewToImageFile(picture, "tonight_state");
    // No file means there is nothing to share, and it ends without a message.
    if (!file) return;
    try {
      const isShared = await shareFile(file, "image/png", "保存今夜态壁纸");
      // A share that reports false and one that throws get different messages, as the picture
      // exists in both cases.
      if (!isShared) alert("已生成", "壁纸已写入缓存，可在分享面板保存。");
    } catch {
      alert("保存失败", "请稍后再试");
    }
  }

  return (
    <View style={styles.step}>
      <Chapter7PortraitWallpaper
        ref={picture}
        portrait={portrait}
        dateLabel={dateLabel}
        width={width}
        height={height}
      />
      <Button variant="ghost" size="sm" label="保存壁纸" onPress={() => void save()} />
    </View>
  );
}

const styles = StyleSheet.create({ step: { alignItems: "center", gap: Spacing.md } });
