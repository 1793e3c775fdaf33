import { LinearGradient } from "expo-linear-gradient";
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { Image, Pressable, StyleSheet, View } from "react-native";
import {
  AppModal,
  AppText,
  Button,
  Colors,
  choiceState,
  H5SectionHeader,
  PageFrame,
  type PageProps,
  Spacing,
  Typography,
  useStackedLayout,
} from "@/ui";
import { getPlayingWave, stopWave, subscribeWave, toggleWave } from "./wavePlayer";
import { FALLBACK_COVER, fetchSleepInterventionTracks, NOT_READ, type SleepWaveCard, waveCardsOf } from "./waveTracks";

const TITLE = "睡眠干预";
const LEADS = {
  loading: "正在读取已启用的音频…",
  read: "已启用的音频都会出现在这里。点一下播放，再点一下停止。",
  failed: "音频列表没读到，请检查网络。",
};

function Card({ card }: { card: SleepWaveCard }) {
  const isWide = useStackedLayout();
  const [isBroken, setBroken] = useState(false);
  const playing = useSyncExternalStore(subscribeWave, getPlayingWave, getPlayingWave);
  const mine = playing?.key === card.key ? playing : null;
  const badge = mine ? (mine.isHeard ? "播放中" : "加载中") : card.badge;
  return (
    <Pressable
      role="button"
      aria-label={`${card.title}，${mine ? badge : card.summary}`}
      {...choiceState(mine !== null)}
      onPress={() => void toggleWave(card)}
      style={({ pressed }) => [styles.card, isWide && styles.wide, pressed && styles.pressed]}
    >
      <View style={[styles.band, isWide && styles.bandBeside, mine && styles.playing]}>
        <Image
          source={isBroken ? FALLBACK_COVER : card.image}
          aria-hidden
          resizeMode="cover"
          fadeDuration={0}
          onError={() => setBroken(true)}
          style={styles.picture}
        />
        <LinearGradient colors={["rgba(11,14,26,0.1)", "rgba(11,14,26,0.7)"]} style={StyleSheet.absoluteFill} />
        {badge ? (
          <View style={styles.badge}>
            <AppText style={styles.badgeText}>{badge}</AppText>
          </View>
        ) : null}
      </View>
      <View style={[styles.texts, isWide && styles.textsBeside]}>
        <AppText numberOfLines={1} style={styles.title}>
          {card.title}
        </AppText>
        <AppText numberOfLines={2} style={styles.summary}>
          {mine?.isHeard ? "正在播放，再点一次停止" : card.summary}
        </AppText>
      </View>
    </Pressable>
  );
}

/** The maker's audio for the evening, one at a time and endlessly, for as long as the page is open. */
export default function SleepWaveScreen({ visible, onClose }: PageProps<"sleepWave">) {
  const [cards, setCards] = useState<SleepWaveCard[]>([]);
  const [phase, setPhase] = useState<keyof typeof LEADS>("loading");

  async function load() {
    setPhase("loading");
    const tracks = await fetchSleepInterventionTracks();
    // What was read before can still be played.
    if (tracks === NOT_READ) return setPhase("failed");
    setCards(waveCardsOf(tracks));
    setPhase("read");
  }
  const open = useEffectEvent(() => void load());
  useEffect(() => {
    if (!visible) return;
    open();
    return stopWave;
  }, [visible]);

  return (
    <AppModal visible={visible} animationType="slide" statusBarTranslucent onRequestClose={onClose} aria-label={TITLE}>
      <PageFrame eyebrow="配合Velmo脑机枕收听" title={TITLE} onBack={onClose}>
        <H5SectionHeader title="今夜干预" />
        <AppText style={styles.lead}>{LEADS[phase]}</AppText>
        {phase === "failed" ? <Button label="重新加载" variant="secondary" onPress={() => void load()} /> : null}
        <View style={styles.grid}>
          {cards.map((card) => (
            <Card key={card.key} card={card} />
          ))}
        </View>
      </PageFrame>
    </AppModal>
  );
}

const { body, bodyMedium, bodySemibold } = Typography.fontFamily;
const styles = StyleSheet.create({
  lead: { ...Typography.styles.secondary, fontFamily: body, marginBottom: Spacing.md, color: Colors.text.muted },
  grid: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", rowGap: Spacing.lg },
  card: { width: "48.5%" },
  /** With the picture beside the texts, as on Home. */
  wide: { width: "100%", flexDirection: "row", alignItems: "center" },
  pressed: { opacity: 0.8 },
  band: { height: 96, borderWidth: 1, borderColor: "transparent", borderRadius: 18, overflow: "hidden" },
  bandBeside: { width: 136 },
  playing: { borderColor: Colors.brand.primary },
  picture: { width: "100%", height: "100%" },
  badge: {
    position: "absolute",
    top: Spacing.sm,
    right: Spacing.sm,
    paddingHorizontal: Spacing.sm,
    paddingVertical: 2,
    borderRadius: 99,
    backgroundColor: "rgba(11,14,26,0.72)",
  },
  badgeText: { ...Typography.styles.caption, fontFamily: bodyMedium, color: Colors.text.primary },
  texts: { gap: 2, paddingVertical: Spacing.sm, paddingHorizontal: 2 },
  textsBeside: { flex: 1, paddingHorizontal: Spacing.md },
  title: { ...Typography.styles.rowTitle, fontFamily: bodySemibold, fontWeight: "600", color: Colors.text.primary },
  summary: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted },
});
