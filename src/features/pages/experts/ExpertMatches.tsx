import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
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
  Spacing,
  Typography,
} from "@/ui";
import { ExpertAvatar } from "./ExpertAvatar";
import { matchExperts } from "./expertRecords";
import { fetchPublishedExperts } from "./expertsApi";

type Matches = ReturnType<typeof matchExperts>;

function MatchCard({ match: { expert, score } }: { match: Matches[number] }) {
  const { name, title } = expert;
  return (
    <Pressable
      role="button"
      aria-label={`${name}，${title}`}
      onPress={() => openPage("expertDetail", { expert })}
      style={({ pressed }) => [styles.card, pressed && h5Styles.pressed]}
    >
      <ExpertAvatar expert={expert} size={44} />
      <AppText numberOfLines={1} style={styles.name}>
        {name}
      </AppText>
      <AppText numberOfLines={2} style={styles.note}>
        {title}
      </AppText>
      <AppText style={styles.note}>{score ? `匹配度 ${score}` : "查看详情"}</AppText>
    </Pressable>
  );
}

/** Experts for this user's kind of sleep, once he asks for them. */
export function useExpertMatches() {
  const sleepType = chosenSleepType(useStored(userProfile), useStored(sleepPersona));
  const [matches, setMatches] = useState<Matches | "unread" | null>(null);

  async function match() {
    openPage("experts");
    const experts = await fetchPublishedExperts();
    setMatches(experts ? matchExperts(experts, sleepType) : "unread");
  }
  return { matches, match: () => void match() };
}

export function ExpertMatches({ matches, match }: ReturnType<typeof useExpertMatches>) {
  const isList = Array.isArray(matches) && matches.length > 0;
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
                <MatchCard key={found.expert.remoteId} match={found} />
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

const styles = StyleSheet.create({
  surface: { gap: Spacing.md },
  row: { flexDirection: "row", gap: Spacing.md },
  card: { ...h5Styles.surface, width: 148, gap: Spacing.xs, padding: Spacing.md },
  name: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  note: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
