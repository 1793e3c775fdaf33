/*
 * Builds the home cards that give a text and one action: the night's analysis, advice, and bedtime
 * audio. All three go through InsightCard, which lays out the same content once and then sets it
 * either in a plain group or, with hasPicture, in a framed atmosphere with a quiet room behind it.
 * The analysis and advice cards get their texts from the caller, while the audio card brings its
 * own.
 */
import velmo from "@assets/velmo/velmo-open.png";
import { Image, type LayoutChangeEvent, StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, Pressable, Spacing, Typography, useStackedLayout } from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";
import { QuietRoom } from "../art/QuietRoom";
import { HomeCardAtmosphere } from "./HomeCardAtmosphere";
import type { InsightCardTexts } from "./insightTexts";

interface CardActionProps {
  label: string;
  accessibilityLabel?: string;
  onPress: () => void;
}

/**
 * The spoken label falls back to the visible one, also when undefined is passed in explicitly, as
 * InsightCard does for cards without an actionLabel.
 */
const CardAction = ({ label, accessibilityLabel = label, onPress }: CardActionProps) => (
  <Pressable
    role="button"
    aria-label={accessibilityLabel}
    onPress={onPress}
    style={({ pressed }) => [styles.action, pressed && styles.pressed]}
  >
    <AppText style={h5Styles.sectionAction}>{label}</AppText>
    <ChevronRight size={14} color={Colors.brand.primaryLight} />
  </Pressable>
);

interface Props {
  title: string;
  texts: InsightCardTexts;
  /** Whether it is a card of its own, with a picture; else it belongs to the night above it. */
  hasPicture?: boolean;
  actionLabel?: string;
  onPress: () => void;
  onLayout?: (event: LayoutChangeEvent) => void;
}

/**
 * The content is built once, before the choice of frame, so both forms of the card keep the same
 * order of portrait, title, texts and action.
 */
function InsightCard({ title, texts, hasPicture, actionLabel, onPress, onLayout }: Props) {
  // The hook runs before the early return although only the framed card uses its result, because
  // hooks must run in the same order on each render.
  const isLarge = useStackedLayout();
  const content = (
    <>
      <View style={styles.head}>
        <Image
          source={velmo}
          aria-hidden
          fadeDuration={0}
          style={[styles.portrait, hasPicture && styles.smallPortrait]}
        />
        <View style={styles.titles}>
          <AppText role="heading" style={h5Styles.kicker}>
            {title}
          </AppText>
          {texts.label ? <AppText style={styles.label}>{texts.label}</AppText> : null}
        </View>
      </View>
      {texts.headline ? <AppText style={styles.headline}>{texts.headline}</AppText> : null}
      <AppText style={styles.reason}>{texts.reason}</AppText>
      {texts.anchor ? <AppText style={styles.anchor}>{texts.anchor}</AppText> : null}
      <CardAction label={texts.action} accessibilityLabel={actionLabel} onPress={onPress} />
    </>
  );
  // Without a picture there is no ground, border or padding of its own: the card takes these from
  // whatever it is placed in.
  if (!hasPicture) {
    return (
      <View role="group" aria-label={title} onLayout={onLayout} style={styles.card}>
        {content}
      </View>
    );
  }
  // HomeCardAtmosphere takes no onLayout, so an outer View reports the size. It has no style, and
  // the group role and label stay on the atmosphere inside, which keeps them from being announced
  // twice.
  return (
    <View onLayout={onLayout}>
      <HomeCardAtmosphere
        picture={<QuietRoom hasWindow={!isLarge} />}
        ground={Colors.bg.card}
        accessibilityLabel={title}
        style={styles.framed}
        contentStyle={[styles.card, styles.inside]}
      >
        {content}
      </HomeCardAtmosphere>
    </View>
  );
}

/**
 * Title, picture and spoken action label are left out of the public props, so callers can't change
 * which kind of card they get.
 */
type CardProps = Pick<Props, "texts" | "onPress" | "onLayout">;

export const HomeDeepAnalysisCard = (props: CardProps) => <InsightCard title="Velmo深度分析" {...props} />;

export const HomeAdviceCard = (props: CardProps) => <InsightCard title="Velmo建议" hasPicture {...props} />;

/**
 * Fixed texts kept outside the component, so each render passes the same object.
 */
const WAVE: InsightCardTexts = {
  headline: "",
  reason: "选择一段喜欢的声音，作为睡前放松的一部分。",
  action: "查看可播放音频",
};

/**
 * The spoken label says more than the visible one: it names playing bedtime audio, while the
 * button text speaks of viewing what can be played.
 */
export const HomeSleepWaveCard = ({ open }: { open: () => void }) => (
  <InsightCard title="睡前音频" hasPicture texts={WAVE} actionLabel="播放睡前音频" onPress={open} />
);

const small = { ...Typography.styles.secondary, fontFamily: Typography.fontFamily.body };
/**
 * The action keeps a height of 48 so that a short line of text is still easy to hit with a finger.
 */
const styles = StyleSheet.create({
  card: { gap: Spacing.xs },
  framed: { borderRadius: 22, borderWidth: StyleSheet.hairlineWidth, borderColor: "rgba(255,255,255,0.12)" },
  inside: { padding: Spacing.lg, paddingBottom: Spacing.xs },
  head: { flexDirection: "row", alignItems: "center", gap: Spacing.md, marginBottom: Spacing.xs },
  portrait: { width: 46, height: 46, borderRadius: 23, backgroundColor: "rgba(139,157,255,0.14)" },
  smallPortrait: { width: 40, height: 40, borderRadius: 20 },
  titles: { flex: 1, minWidth: 0 },
  label: { ...Typography.styles.caption, fontFamily: Typography.fontFamily.body, color: "#E8C38A" },
  headline: { ...h5Styles.sectionTitle, marginLeft: 0 },
  reason: { ...small, color: Colors.text.secondary },
  anchor: { ...small, color: "#E8C38A" },
  action: { flexDirection: "row", alignItems: "center", alignSelf: "flex-start", gap: 3, minHeight: 48 },
  pressed: { opacity: 0.7 },
});
