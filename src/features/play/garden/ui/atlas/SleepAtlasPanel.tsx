/*
 * Shows the sleep atlas as a full page that slides in. The stored atlas is read once and used
 * twice: its entries become cards, and the kinds from the event pool that it lacks become dark
 * outlines after them. The number of entries also chooses the head of the page, a tally or an
 * invitation to begin. Closing is left to the caller, by the page's own button as well as by the
 * system's request.
 */
import { Image, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { atlasEntries, sleepAtlas } from "@/features/mind/seeds/atlas";
import { NIGHT_EVENT_POOL } from "@/features/mind/seeds/events";
import type { SleepAtlas } from "@/features/mind/seeds/types";
import { AppModal, AppText, Colors, H5Lead, PageFrame, Spacing, Typography } from "@/ui";
import { plotPlantArt } from "../../art/plantArt";
import { AtlasCard } from "./AtlasCard";

/**
 * Serves both as the visible heading and as the modal's spoken label.
 */
const TITLE = "我的深睡图鉴";

/** The kinds that are still dark, by their outlines. */
const Missing = ({ atlas }: { atlas: SleepAtlas }) => (
  <View aria-hidden style={styles.missing}>
    {NIGHT_EVENT_POOL.filter(({ seedId }) => !atlas[seedId]).map(({ seedId }) => (
      <View key={seedId} style={styles.place}>
        <Image
          {...plotPlantArt("harvested", seedId)}
          resizeMode="contain"
          resizeMethod="resize"
          style={styles.outline}
        />
      </View>
    ))}
  </View>
);

/** Every kind that the user ever had. */
export function SleepAtlasPanel({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  // The outlines get this same value, so a kind that enters the atlas gains its card and loses its
  // outline in one render. A kind outside the event pool can have a card but never an outline.
  const atlas = useStored(sleepAtlas);
  const entries = atlasEntries(atlas);
  // Zero brings the invitation; the outlines are drawn either way, as the last row.
  const count = entries.length;
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label={TITLE}>
      <PageFrame
        title={TITLE}
        close
        onBack={onClose}
        rows={[
          ...entries.map((entry) => <AtlasCard key={entry.seedId} entry={entry} />),
          <Missing key="missing" atlas={atlas} />,
        ]}
      >
        {count ? (
          <View style={styles.standing}>
            <H5Lead>{`已收录 ${count} 种深睡形态`}</H5Lead>
          </View>
        ) : (
          <View style={styles.empty}>
            <AppText style={styles.emptyText}>种下并照料作物后，形态会收录于此</AppText>
            <H5Lead>图鉴尚未启封</H5Lead>
            <AppText style={styles.emptyText}>完成封存瓶得种、播种并采露后，高清形态与收获记录会出现在这里。</AppText>
          </View>
        )}
      </PageFrame>
    </AppModal>
  );
}

/**
 * The tint paints the whole picture in one colour and keeps its transparency, which turns the
 * plant's art into a silhouette.
 */
const styles = StyleSheet.create({
  standing: { marginBottom: Spacing.xl },
  empty: { gap: Spacing.sm, marginBottom: Spacing["2xl"] },
  emptyText: { ...Typography.styles.secondary, color: Colors.text.secondary },
  missing: { flexDirection: "row", flexWrap: "wrap", justifyContent: "center", gap: Spacing.sm },
  place: {
    width: 56,
    height: 56,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 16,
  },
  outline: { width: 44, height: 44, tintColor: "#2F3A66" },
});
