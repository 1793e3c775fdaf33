import type { ReactNode } from "react";
import { StyleSheet, useWindowDimensions, View } from "react-native";
import { isWebPreview, NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import { AppText, Typography } from "@/ui";

const WIDEST_PHONE = 520;

/** Says on top of the browser preview what it can't do; nothing anywhere else. */
export function WebPreviewBanner() {
  if (!isWebPreview) return null;
  const features = NIGHT_SCHOOL_ENTRY_ENABLED ? "AI 陪睡/夜校可用" : "AI 陪睡可用";
  return (
    <View style={styles.banner}>
      <AppText style={styles.bannerText}>{`浏览器体验版 · ${features} · 戒指蓝牙请下载 App`}</AppText>
    </View>
  );
}

/** Draws the preview in the shape of a phone on a wide window. */
export function WebPreviewFrame({ children }: { children: ReactNode }) {
  const { width, height } = useWindowDimensions();
  if (!isWebPreview) return children;
  if (width <= WIDEST_PHONE) return <View style={styles.fill}>{children}</View>;
  return (
    <View style={styles.desk}>
      <View style={[styles.phone, { width: Math.min(430, width), height: Math.min(932, height) }]}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  banner: { backgroundColor: "rgba(108,123,255,0.92)", paddingVertical: 6, paddingHorizontal: 12 },
  bannerText: {
    ...Typography.styles.caption,
    fontFamily: Typography.fontFamily.bodyMedium,
    color: "#FFFFFF",
    textAlign: "center",
  },
  fill: { flex: 1, backgroundColor: "#0b0e1a" },
  desk: { flex: 1, alignItems: "center", justifyContent: "center", backgroundColor: "#05070f" },
  phone: {
    overflow: "hidden",
    borderRadius: 28,
    borderWidth: 1,
    borderColor: "rgba(255,255,255,0.08)",
    backgroundColor: "#0b0e1a",
  },
});
