/*
 * Shows one week of a squad: the shared progress, the user's own part and the ranking. The summary
 * is worked out once from the squad and given to the first two parts, so their numbers agree.
 * Whether the week is settled runs through all of the wording and also decides which actions are
 * offered. Nothing is held as state here; claiming, sharing, publishing and leaving go back to the
 * caller through the props.
 */
import { StyleSheet, View } from "react-native";
import { getSquadWeeklySummary } from "@/features/play/social/squad/squadRules";
import type { SleepSquad, SquadLeaderboardEntry, SquadPendingClaim } from "@/features/play/social/squad/types";
import { alert } from "@/platform/alert";
import { AppText, Button, Colors, H5Progress, H5SectionHeader, h5Styles, Spacing, Typography } from "@/ui";
import { Leaderboard } from "./Leaderboard";

interface Props {
  squad: SleepSquad;
  /**
   * Apart from the squad: it is the share of the week before, and so can be there while this week
   * still runs.
   */
  pendingClaim: SquadPendingClaim | null;
  isClaiming: boolean;
  onClaim: () => void;
  onShareLastNight: () => void;
  onPublish: () => void;
  onOpenMember: (row: SquadLeaderboardEntry) => void;
  onLeave: () => void;
}

type Summary = ReturnType<typeof getSquadWeeklySummary>;

/**
 * `accessible` joins number and label into one element, so a screen reader reads them together.
 */
const Count = ({ label, value }: { label: string; value: string }) => (
  <View accessible style={styles.count}>
    <AppText style={styles.value}>{value}</AppText>
    <AppText style={styles.note}>{label}</AppText>
  </View>
);

/** What all members did. */
function Together({ summary, squad }: { summary: Summary; squad: SleepSquad }) {
  // Whether the pool is open is taken from the summary, not from the subtraction below. With a
  // target of 30 and 22 contributions, 8 are missing; Math.max keeps the text from ever naming a
  // negative number.
  const { memberCount, maxMembers, squadNights, targetCount, rewardSe, poolOpened } = summary;
  return (
    <View style={styles.together}>
      <View style={styles.counts}>
        <Count label="人数" value={`${memberCount}/${maxMembers}`} />
        <Count label={squad.settled ? "总贡献" : "本周贡献"} value={`${squadNights}`} />
        <Count label="目标" value={`${targetCount}`} />
        <Count label="能量池" value={`${rewardSe} SE`} />
      </View>
      <H5Progress value={squad.poolProgress} />
      <AppText style={h5Styles.cardTitle}>
        {poolOpened ? "能量池已开启，按贡献比例分成" : `还差 ${Math.max(0, targetCount - squadNights)} 次开启能量池`}
      </AppText>
    </View>
  );
}

/**
 * Offers one thing at a time. A share waiting to be claimed comes first, even in a settled week;
 * without one, a settled week shows a note, and a running week shows the button to contribute.
 */
function Mine({ summary, squad, ...props }: Props & { summary: Summary }) {
  const { pendingClaim, isClaiming, onClaim, onShareLastNight, onPublish } = props;
  const { myRank, myCount, estimatedSe, settled, alreadyClaimed } = summary;
  // In a running week the number is an estimate and is worded as one; in a settled week it is the
  // share itself, until it has been claimed.
  const share = settled ? (alreadyClaimed ? "已入账" : `${estimatedSe} SE`) : `预计 ${estimatedSe} SE`;
  // Asks which of the two ways to contribute is meant; each button calls its own callback, and
  // cancelling calls neither.
  const contribute = () =>
    alert("为本圈贡献一次", "分享昨夜每个睡眠夜计 1 次，发动态每个自然日计 1 次。", [
      { text: "分享昨夜", onPress: onShareLastNight },
      { text: "发动态", onPress: onPublish },
      { text: "取消", style: "cancel" },
    ]);
  return (
    <View style={styles.gap}>
      <View style={styles.mine}>
        <AppText style={styles.value}>{myRank ? `第 ${myRank} 名` : "暂无名次"}</AppText>
        <AppText style={styles.value}>{`${myCount} 次`}</AppText>
      </View>
      <View style={styles.tags}>
        {[`昨夜 ${squad.myLastNightCount}`, `动态 ${squad.myFeedCount}`, share].map((tag) => (
          <AppText key={tag} style={styles.tag}>
            {tag}
          </AppText>
        ))}
      </View>
      {pendingClaim ? (
        <Button label={`领取上周分成 ${pendingClaim.rewardSe} SE`} loading={isClaiming} onPress={onClaim} />
      ) : null}
      {!pendingClaim && settled ? (
        <AppText style={styles.note}>{alreadyClaimed ? "已入账" : "本周已结算"}</AppText>
      ) : null}
      {pendingClaim || settled ? null : <Button label="去分享昨夜 / 发动态" onPress={contribute} />}
    </View>
  );
}

/** What all did together, then the user's own part, then who gave most. */
export function SquadBody(props: Props) {
  const { squad, onOpenMember, onLeave } = props;
  // Worked out anew at each render, so it can't lag behind the squad in the props.
  const summary = getSquadWeeklySummary(squad);
  return (
    <>
      <View>
        <AppText role="heading" style={styles.title}>
          {squad.sleepType}
        </AppText>
        <AppText style={styles.note}>{`${squad.settled ? "已结算 · 那周" : "本周"}始于 ${squad.weekKey}`}</AppText>
      </View>
      <Together summary={summary} squad={squad} />
      <View>
        <H5SectionHeader title="我的贡献" />
        <Mine summary={summary} {...props} />
      </View>
      <View>
        <H5SectionHeader title="贡献排行" />
        <Leaderboard rows={squad.leaderboard} onOpen={onOpenMember} />
      </View>
      {/* Nobody leaves a week that is over. */}
      {squad.settled ? null : <Button label="退出眠友圈" variant="ghost" onPress={onLeave} />}
    </>
  );
}

const { secondary, screenTitle, metric } = Typography.styles;
/**
 * The counts and the tags may wrap, so large text or long numbers move to a new line instead of
 * being cut.
 */
const styles = StyleSheet.create({
  gap: { gap: Spacing.md },
  together: { gap: Spacing.lg, marginTop: Spacing.md },
  title: { ...screenTitle, color: Colors.text.primary },
  note: { ...secondary, color: Colors.text.muted },
  counts: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  count: { flexGrow: 1 },
  value: { ...metric, color: Colors.text.primary },
  mine: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", gap: Spacing.sm },
  tags: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.lg },
  tag: { ...secondary, color: Colors.text.secondary },
});
