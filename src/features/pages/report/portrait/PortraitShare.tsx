import { type ComponentRef, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { toDiscover } from "@/features/talk/intents/toDiscover";
import { sleepPersona } from "@/features/user/profile/personaStore";
import { captureViewToImageFile } from "@/platform/viewCapture";
import { isWeChatSupported } from "@/platform/weChat";
import { Button, Spacing } from "@/ui";
import { WeChatShareSheet } from "@/ui/WeChatShareSheet";
import { PORTRAIT_SHARE_WIDTH, WeeklyPortraitShareCard } from "./WeeklyPortraitShareCard";
import type { WeeklyPortrait } from "./weeklyPortrait";

/** Brings the portrait's text to a post, as it stands: it has a title and a signature of its own. */
const post = ({ shareText }: WeeklyPortrait) =>
  toDiscover({ openPublish: true, publishType: "tip", draftText: shareText }, "已带到发现页，确认后即可分享周肖像");

/** The card as a picture, drawn out of sight until somebody sends it. */
function PictureShare({ portrait }: { portrait: WeeklyPortrait }) {
  const [isOpen, setOpen] = useState(false);
  const card = useRef<ComponentRef<typeof View>>(null);
  const nickname = useStored(sleepPersona)?.nickname;
  return (
    <>
      <Button label="分享到微信" size="sm" onPress={() => setOpen(true)} />
      <View pointerEvents="none" aria-hidden style={styles.unseen}>
        <WeeklyPortraitShareCard ref={card} portrait={portrait} nickname={nickname} />
      </View>
      <WeChatShareSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        title="分享我的睡眠画像"
        prepareImage={() => captureViewToImageFile(card, "velmo_portrait")}
      />
    </>
  );
}

/** The ways in which a whole week can be shown to others. */
export const PortraitShare = ({ portrait }: { portrait: WeeklyPortrait }) => (
  <View style={styles.ways}>
    {isWeChatSupported() ? <PictureShare portrait={portrait} /> : null}
    <Button label="发到zu" variant="secondary" size="sm" onPress={() => post(portrait)} />
  </View>
);

const styles = StyleSheet.create({
  ways: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  unseen: { position: "absolute", top: 0, left: -(PORTRAIT_SHARE_WIDTH + 40) },
});
