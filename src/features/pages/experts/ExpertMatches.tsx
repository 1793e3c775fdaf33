/*
 * Fetches the published experts on request, scores them against the user's sleep type and shows
 * them as a row of cards. The hook holds the result and the function that asks for it; the section
 * draws exactly what the hook returns. The result has three forms: null before the first answer,
 * "unread" when no list came back, and otherwise a list that may be empty.
 */
import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { ScoreRing } from "@/features/nights/sleepCharts/ScoreRing";
import { chosenSleepType, sleepPersona } from "@/features/user/profile/personaStore";
import { userProfile } from "@/features/user/profile/profileStore";
import {
  AppText,
  Button,
  Colors,
  H5SectionHeader,
  h5Styles,
  LiveText,
  openPage,
  Pressable,
  PulseGlow,
  Spacing,
  Typography,
} from "@/ui";
import { BadgeCheck, ChevronRight } from "@/ui/lineIcons";
import { ExpertAvatar } from "./ExpertAvatar";
import { matchExperts } from "./expertRecords";
import { fetchPublishedExperts } from "./expertsApi";

/**
 * Derived from the function, so a change in what it returns shows up here as a type error.
 */
type Matches = ReturnType<typeof matchExperts>;

/** Who fits, and how well: without a score there is no ring. */
function ExpertResultCard({ match: { expert, score } }: { match: Matches[number] }) {
  // A missing score and a score of 0 are treated alike: no ring, no caption and no figure in the
  // spoken label. A score of 80 fills 0.8 of the ring and is read as "匹配度 80" between the title
  // and the advice.
  const { name, title } = expert;
  return (
    <Pressable
      role="button"
      aria-label={[name, title, score && `匹配度 ${score}`, "查看建议"].filter(Boolean).join("，")}
      onPress={() => openPage("expertDetail", { expert })}
      style={({ pressed }) => [styles.card, pressed && h5Styles.pressed]}
    >
      <View style={styles.top}>
        <PulseGlow>
          <ExpertAvatar expert={expert} size={44} />
        </PulseGlow>
        <BadgeCheck size={18} color={Colors.brand.primaryLight} />
      </View>
      <AppText numberOfLines={1} style={styles.name}>
        {name}
      </AppText>
      <AppText numberOfLines={1} style={styles.note}>
        {title}
      </AppText>
      <View style={styles.bottom}>
        {score ? (
          <ScoreRing share={score / 100} size={38} width={3} lightensTo={Colors.brand.primaryLight}>
            <AppText style={styles.score}>{score}</AppText>
          </ScoreRing>
        ) : null}
        <View style={styles.action}>
          {score ? <AppText style={styles.note}>匹配度</AppText> : null}
          <AppText style={styles.advice}>查看建议</AppText>
        </View>
        <ChevronRight size={14} color={Colors.brand.primaryLight} />
      </View>
    </Pressable>
  );
}

/** Experts for this user's kind of sleep, once he asks for them. */
export function useExpertMatches() {
  const sleepType = chosenSleepType(useStored(userProfile), useStored(sleepPersona));
  const [matches, setMatches] = useState<Matches | "unread" | null>(null);

  async function match() {
    // The page opens at once and doesn't wait for the network; the cards below the button fill in
    // when the answer comes. Until then an earlier result stays.
    openPage("experts");
    const experts = await fetchPublishedExperts();
    // An empty list is truthy, so it is kept as a list and leads to "no match", while a missing
    // one leads to the advice to check the network.
    setMatches(experts ? matchExperts(experts, sleepType) : "unread");
  }
  // The wrapper drops the promise, so the button gets a plain handler.
  return { matches, match: () => void match() };
}

export function ExpertMatches({ matches, match }: ReturnType<typeof useExpertMatches>) {
  // The array check can't be left out: "unread" is a string and has a length above 0 as well.
  const isList = Array.isArray(matches) && matches.length > 0;
  // Chosen even before anyone has asked, but shown only once there is a result without cards.
  const nothing = matches === "unread" ? "暂时无法读取专家列表，请检查网络后重试。" : "暂无匹配专家，请稍后再试";
  return (
    <View>
      <H5SectionHeader title="为你推荐" />
      <View style={styles.surface}>
        <Button label="AI 匹配专家" variant="ghost" fullWidth onPress={match} />
        {isList ? (
          <ScrollView horizontal showsHorizontalScrollIndicator={false}>
            <View style={styles.row}>
              {matches.map((found) => (
                <ExpertResultCard key={found.expert.remoteId} match={found} />
              ))}
            </View>
          </ScrollView>
        ) : matches ? (
          <LiveText style={styles.note}>{nothing}</LiveText>
        ) : null}
      </View>
    </View>
  );
}

/**
 * The automatic top margin pushes the bottom row to the foot of the card, so the rings line up
 * when cards are equally high. Tabular figures give the digits one width.
 */
const styles = StyleSheet.create({
  surface: { gap: Spacing.md },
  row: { flexDirection: "row", gap: Spacing.md },
  card: { ...h5Styles.surface, width: 180, minHeight: 190, gap: Spacing.xs, padding: Spacing.md },
  top: { flexDirection: "row", justifyContent: "space-between", marginBottom: Spacing.sm },
  bottom: { flexDirection: "row", alignItems: "center", gap: Spacing.sm, marginTop: "auto", paddingTop: Spacing.sm },
  score: { ...Typography.styles.caption, fontWeight: "700", fontVariant: ["tabular-nums"], color: Colors.text.primary },
  action: { flex: 1 },
  advice: { ...Typography.styles.secondaryAction, color: Colors.brand.primaryLight },
  name: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  note: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
