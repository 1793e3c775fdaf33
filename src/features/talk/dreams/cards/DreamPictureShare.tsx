/*
 * Shows a share button and, once it is pressed, mounts a large card beyond the left edge together
 * with an open WeChat sheet. The sheet is handed prepareImage, which captures that card through a
 * ref, so the card must stay mounted while the sheet is visible; one flag, isOpen, drives both.
 * Where WeChat isn't supported, nothing is rendered.
 */
import { type ComponentRef, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { wait } from "@/core/async";
import { isSvgDreamImage } from "@/features/mind/dreams/pictures/pictureFiles";
import { captureViewToImageFile } from "@/platform/viewCapture";
import { isWeChatSupported } from "@/platform/weChat";
import { Button } from "@/ui";
import { WeChatShareSheet } from "@/ui/WeChatShareSheet";
import { DREAM_SHARE_WIDTH, DreamIllustrationShareCard } from "./DreamIllustrationShareCard";
import type { Picture } from "./pictures";

/** How long a drawn picture takes until it stands. */
const DRAWING_MS = 600;

interface Props {
  text: string;
  mood: string;
  pictures: readonly Picture[];
}

/** The dream as one picture, drawn out of sight until somebody sends it. */
function PictureShare(dream: Props) {
  const [isOpen, setOpen] = useState(false);
  const card = useRef<ComponentRef<typeof View>>(null);
  // Waits only if at least one picture is an SVG: captured sooner, it could come out half drawn.
  // Other pictures go straight to the capture.
  async function prepareImage() {
    if (dream.pictures.some(({ uri }) => isSvgDreamImage(uri))) await wait(DRAWING_MS);
    return captureViewToImageFile(card, "velmo_dream");
  }
  return (
    <>
      <Button label="分享到微信" variant="ghost" size="sm" onPress={() => setOpen(true)} />
      {isOpen ? (
        <View pointerEvents="none" aria-hidden style={styles.unseen}>
          <DreamIllustrationShareCard ref={card} {...dream} />
        </View>
      ) : null}
      <WeChatShareSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        title="分享梦境插画"
        prepareImage={prepareImage}
      />
    </>
  );
}

export const DreamPictureShare = (dream: Props) => (isWeChatSupported() ? <PictureShare {...dream} /> : null);

/**
 * A card as wide as DREAM_SHARE_WIDTH ends 40 short of its parent's left edge, and being absolute
 * it takes no room in the layout.
 */
const styles = StyleSheet.create({
  unseen: { position: "absolute", top: 0, left: -(DREAM_SHARE_WIDTH + 40) },
});
