/*
 * Lists the enabled audio as tiles and plays it through the shared wave player. Each opening reads
 * the tracks anew, and the phase of that read picks the lead text and decides on the reload
 * button. Cards keep no playback state: each compares the player's current wave with its own key,
 * so starting one also takes the playing look from another. Closing the page stops the sound.
 */
import { LinearGradient } from "expo-linear-gradient";
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { Image, StyleSheet, View } from "react-native";
import {
  AppModal,
  AppText,
  Button,
  Colors,
  H5SectionHeader,
  PageFrame,
  type PageProps,
  PictureTile,
  Spacing,
  Typography,
  useStackedLayout,
} from "@/ui";
import { getPlayingWave, stopWave, subscribeWave, toggleWave } from "./wavePlayer";
import { FALLBACK_COVER, fetchSleepInterventionTracks, NOT_READ, type SleepWaveCard, waveCardsOf } from "./waveTracks";

const TITLE = "睡眠干预";
/**
 * The keys double as the type of phase, so a new phase starts with its text here.
 */
const LEADS = {
  loading: "正在读取已启用的音频…",
  read: "已启用的音频都会出现在这里。点一下播放，再点一下停止。",
  failed: "音频列表没读到，请检查网络。",
};

function Card({ card }: { card: SleepWaveCard }) {
  const isWide = useStackedLayout();
  // Once a picture fails, the fallback cover stays for the life of the card. A failure of the
  // fallback sets the same value again and causes no further change.
  const [isBroken, setBroken] = useState(false);
  const playing = useSyncExternalStore(subscribeWave, getPlayingWave, getPlayingWave);
  // Null while another card's wave plays, so what follows tells of this card only.
  const mine = playing?.key === card.key ? playing : null;
  // A chosen wave that is not heard yet reads 加载中; a card that is not chosen keeps its own badge.
  const badge = mine ? (mine.isHeard ? "播放中" : "加载中") : card.badge;
  return (
    <PictureTile
      title={card.title}
      subtitle={mine?.isHeard ? "正在播放，再点一次停止" : card.summary}
      badge={badge}
      spoken={mine ? badge : card.summary}
      picture={
        <>
          <Image
            source={isBroken ? FALLBACK_COVER : card.image}
            aria-hidden
            resizeMode="cover"
            fadeDuration={0}
            onError={() => setBroken(true)}
            style={styles.picture}
          />
          <LinearGradient colors={["rgba(11,14,26,0.1)", "rgba(11,14,26,0.7)"]} style={StyleSheet.absoluteFill} />
        </>
      }
      isChosen={mine !== null}
      isWide={isWide}
      onPress={() => void toggleWave(card)}
      style={isWide ? styles.wide : styles.card}
    />
  );
}

/** The maker's audio for the evening, one at a time and endlessly, for as long as the page is open. */
export default function SleepWaveScreen({ visible, onClose }: PageProps<"sleepWave">) {
  const [cards, setCards] = useState<SleepWaveCard[]>([]);
  const [phase, setPhase] = useState<keyof typeof LEADS>("loading");

  async function load() {
    setPhase("loading");
    // NOT_READ sets a failed read apart from an empty list. An empty list replaces the cards, a
    // failed read leaves them.
    const tracks = await fetchSleepInterventionTracks();
    // Audio that was read before can still be played.
    if (tracks === NOT_READ) return setPhase("failed");
    setCards(waveCardsOf(tracks));
    setPhase("read");
  }
  // Lets the effect depend on visible alone while still calling the latest load.
  const open = useEffectEvent(() => void load());
  useEffect(() => {
    if (!visible) return;
    open();
    // Handed to React as the cleanup, so the wave stops when visible turns false and also when the
    // screen unmounts while open.
    return stopWave;
  }, [visible]);

  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label={TITLE}>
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

/**
 * Two cards of 48.5% fill a row, and space-between turns the remaining 3% into the gutter.
 */
const styles = StyleSheet.create({
  lead: {
    ...Typography.styles.secondary,
    fontFamily: Typography.fontFamily.body,
    marginBottom: Spacing.md,
    color: Colors.text.muted,
  },
  grid: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", rowGap: Spacing.lg },
  card: { width: "48.5%" },
  wide: { width: "100%" },
  picture: { width: "100%", height: "100%" },
});
