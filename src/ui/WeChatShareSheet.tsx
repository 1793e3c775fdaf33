/*
 * Offers two WeChat destinations in a sheet and shares a picture to the one that is pressed. The
 * picture isn't made until then: a press checks for WeChat, asks the caller for the image and
 * passes its result on with the chosen scene. One piece of state tells which scene is under way,
 * and it drives both the spinner and the locking of the rows. The sheet closes itself after a
 * successful share only.
 */
import { useState } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { alert } from "@/platform/alert";
import { isWeChatSupported, shareLocalImageToWeChat, type WeChatScene } from "@/platform/weChat";
import { AppSheet } from "./AppSheet";
import { DrawnEmoji } from "./DrawnEmoji";
import { ChevronRight } from "./lineIcons";
import { Pressable } from "./Pressable";
import { AppText } from "./reading/AppText";
import { Colors, Spacing, Typography } from "./theme";

/**
 * The scene goes unchanged to the share call and is also the row's key. The const assertion keeps
 * 0 and 1 as literal types, which a scene needs; plain numbers would be too wide.
 */
const TARGETS = [
  { scene: 0, emoji: "💬", tint: "rgba(74,222,128,0.12)", title: "微信好友 / 群", caption: "发送给好友或群聊" },
  { scene: 1, emoji: "🌅", tint: "rgba(255,183,77,0.15)", title: "微信朋友圈", caption: "生成图片分享到朋友圈" },
] as const;

interface Props {
  visible: boolean;
  onClose: () => void;
  title?: string;
  /** Makes the picture to share; nothing when that failed and the user has been told. */
  prepareImage: () => Promise<string | null | undefined>;
  /**
   * Called after a share that succeeded, just before the sheet asks to be closed.
   */
  onShared?: (scene: WeChatScene) => void;
}

export function WeChatShareSheet({ visible, onClose, title = "分享到微信", prepareImage, onShared }: Props) {
  // Null means that nothing is under way. Compare with null and don't test for truth: the first
  // scene is 0, which would count as idle.
  const [sharing, setSharing] = useState<WeChatScene | null>(null);

  async function share(scene: WeChatScene) {
    // This stands before the state is set, so that leaving here doesn't keep the rows locked.
    if (!isWeChatSupported()) return alert("无法分享", "微信分享仅支持 Android App，且需安装微信客户端");
    setSharing(scene);
    // A rejection is turned into null and then treated like a picture that wasn't made: the share
    // is skipped and the code goes on to unlock the rows.
    const image = await prepareImage().catch(() => null);
    const result = image ? await shareLocalImageToWeChat(image, scene) : null;
    setSharing(null);
    // Three outcomes stay apart here: success reports and closes, a real failure shows its
    // message, and a cancelled share or no picture leaves the sheet open without a word.
    if (result?.ok) {
      onShared?.(scene);
      onClose();
    } else if (result && !result.cancelled) {
      alert("分享失败", result.message);
    }
  }

  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title={title}
      footer={
        <Pressable role="button" onPress={onClose} style={styles.cancel}>
          <AppText style={styles.cancelLabel}>取消</AppText>
        </Pressable>
      }
    >
      <AppText style={styles.caption}>选择要分享到的位置</AppText>
      {TARGETS.map(({ scene, emoji, tint, title: name, caption }) => (
        <Pressable
          key={scene}
          role="button"
          aria-label={name}
          disabled={sharing !== null}
          onPress={() => share(scene)}
          style={styles.row}
        >
          <View style={[styles.tile, { backgroundColor: tint }]}>
            <DrawnEmoji emoji={emoji} size={22} />
          </View>
          <View style={styles.texts}>
            <AppText style={styles.name}>{name}</AppText>
            <AppText style={styles.caption}>{caption}</AppText>
          </View>
          {sharing === scene ? (
            <ActivityIndicator color={Colors.brand.primaryLight} />
          ) : (
            <ChevronRight size={16} color={Colors.text.muted} />
          )}
        </Pressable>
      ))}
    </AppSheet>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.md, minHeight: 68 },
  tile: { width: 44, height: 44, alignItems: "center", justifyContent: "center", borderRadius: 22 },
  texts: { flex: 1 },
  name: { ...Typography.styles.rowTitle, fontFamily: Typography.fontFamily.bodyMedium, color: Colors.text.primary },
  caption: { ...Typography.styles.secondary, fontFamily: Typography.fontFamily.body, color: Colors.text.muted },
  cancel: { minHeight: 44, alignItems: "center", justifyContent: "center" },
  cancelLabel: {
    ...Typography.styles.action,
    fontFamily: Typography.fontFamily.bodyMedium,
    color: Colors.text.secondary,
  },
});
