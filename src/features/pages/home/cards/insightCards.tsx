import velmo from "@assets/velmo/velmo-open.png";
import { Image, type LayoutChangeEvent, Pressable, StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, Spacing, Typography } from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";
import type { Way } from "../ways";
import { HOME_CARD_ATMOSPHERES, HomeCardAtmosphere } from "./HomeCardAtmosphere";
import type { InsightCardTexts } from "./insightTexts";

interface CardActionProps {
  label: string;
  accessibilityLabel?: string;
  onPress: () => void;
}

export const CardAction = ({ label, accessibilityLabel = label, onPress }: CardActionProps) => (
  <Pressable
    role="button"
    aria-label={accessibilityLabel}
    onPress={onPress}
    style={({ pressed }) => [styles.action, pressed && styles.pressed]}
  >
    <AppText style={styles.actionText}>{label}</AppText>
    <ChevronRight size={16} color={Colors.brand.primaryLight} />
  </Pressable>
);

interface Props {
  title: string;
  texts: InsightCardTexts;
  atmosphere: keyof typeof HOME_CARD_ATMOSPHERES;
  fallbackColor: string;
  portrait: number;
  actionLabel?: string;
  onPress: () => void;
  onLayout?: (event: LayoutChangeEvent) => void;
}

function InsightCard({ title, texts, atmosphere, fallbackColor, portrait, actionLabel, onPress, onLayout }: Props) {
  const round = { width: portrait, height: portrait, borderRadius: portrait / 2 };
  return (
    <View onLayout={onLayout}>
      <HomeCardAtmosphere
        asset={HOME_CARD_ATMOSPHERES[atmosphere]}
        fallbackColor={fallbackColor}
        accessibilityLabel={title}
        style={styles.card}
      >
        <View style={styles.head}>
          <View style={styles.place}>
            <View style={[styles.portrait, round]}>
              <Image source={velmo} aria-hidden fadeDuration={0} style={round} />
            </View>
          </View>
          <View style={styles.titles}>
            <AppText role="heading" style={styles.title}>
              {title}
            </AppText>
            {texts.label ? <AppText style={styles.label}>{texts.label}</AppText> : null}
          </View>
        </View>
        <View style={styles.block}>
          {texts.headline ? <AppText style={styles.headline}>{texts.headline}</AppText> : null}
          <AppText style={styles.reason}>{texts.reason}</AppText>
          {texts.anchor ? <AppText style={styles.anchor}>{texts.anchor}</AppText> : null}
        </View>
        <CardAction label={texts.action} accessibilityLabel={actionLabel} onPress={onPress} />
      </HomeCardAtmosphere>
    </View>
  );
}

type CardProps = Pick<Props, "texts" | "onPress" | "onLayout">;

export const HomeDeepAnalysisCard = (props: CardProps) => (
  <InsightCard title="Velmo深度分析" atmosphere="deepAnalysis" fallbackColor="#151B31" portrait={46} {...props} />
);

export const HomeAdviceCard = (props: CardProps) => (
  <InsightCard title="Velmo建议" atmosphere="advice" fallbackColor="#181B2E" portrait={40} {...props} />
);

const WAVE: InsightCardTexts = {
  headline: "",
  reason: "选择一段喜欢的声音，作为睡前放松的一部分。",
  action: "查看可播放音频",
};

export const HomeSleepWaveCard = ({ open }: { open: Way }) =>
  open ? (
    <InsightCard
      title="睡前音频"
      texts={WAVE}
      actionLabel="播放睡前音频"
      atmosphere="advice"
      fallbackColor="#181B2E"
      portrait={40}
      onPress={open}
    />
  ) : null;

const { body, bodyMedium, bodySemibold } = Typography.fontFamily;
const small = { ...Typography.styles.secondary, fontFamily: body };
const styles = StyleSheet.create({
  card: { borderRadius: 22 },
  head: { flexDirection: "row", alignItems: "center", gap: Spacing.md, padding: Spacing.lg, paddingBottom: 0 },
  /** The cards' titles stand below each other, whatever the size of the face. */
  place: { width: 46, alignItems: "center" },
  portrait: { overflow: "hidden", backgroundColor: "rgba(139,157,255,0.14)" },
  titles: { flex: 1, minWidth: 0 },
  title: { ...Typography.styles.rowTitle, fontFamily: bodySemibold, fontWeight: "600", color: Colors.text.primary },
  label: { ...Typography.styles.caption, fontFamily: body, color: "#E8C38A" },
  block: { gap: Spacing.xs, padding: Spacing.lg, paddingTop: Spacing.md },
  headline: { ...h5Styles.cardTitle },
  reason: { ...small, color: Colors.text.secondary },
  anchor: { ...small, color: "#E8C38A" },
  action: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: Spacing.sm,
    minHeight: 48,
    paddingHorizontal: Spacing.lg,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: "rgba(255,255,255,0.12)",
  },
  pressed: { opacity: 0.7 },
  actionText: { ...Typography.styles.secondaryAction, fontFamily: bodyMedium, color: Colors.brand.primaryLight },
});
