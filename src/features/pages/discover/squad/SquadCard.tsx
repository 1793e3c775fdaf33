/*
 * Draws the tab's entry to the weekly circle in one of four states, picked in a fixed order: a
 * joined circle, no connection, left for this week, or an invitation to join. The stored circle,
 * the server calls and the busy flags all come from useSquad, so the card keeps no state of its
 * own. Presses go back into that hook to join, claim or look again, while opening the details is
 * left to the parent.
 */
import { StyleSheet, View } from "react-native";
import { getSquadWeeklySummary } from "@/features/play/social/squad/squadRules";
import type { SleepSquad } from "@/features/play/social/squad/types";
import { AppText, Button, Colors, H5Progress, h5Styles, Pressable, Spacing, Typography } from "@/ui";
import { ChevronRight, UsersRound } from "@/ui/lineIcons";
import { OUT_OF_REACH, type SquadSeeker, useSquad } from "./useSquad";

/**
 * The arrow is drawn just for the joined circle, where the whole block around the heading can be
 * pressed.
 */
const Head = ({ subtitle, isOpen = false }: { subtitle: string; isOpen?: boolean }) => (
  <View style={styles.head}>
    <View style={h5Styles.iconMark}>
      <UsersRound size={18} color={Colors.brand.primaryLight} />
    </View>
    <View style={styles.texts}>
      <AppText style={styles.title}>眠友圈</AppText>
      <AppText style={styles.note}>{subtitle}</AppText>
    </View>
    {isOpen ? <ChevronRight size={16} color={Colors.text.muted} /> : null}
  </View>
);

function Joined({ squad, onOpen }: { squad: SleepSquad; onOpen: () => void }) {
  const { memberCount, maxMembers, squadNights, targetCount, myRank, myCount, estimatedSe, poolOpened, settled } =
    getSquadWeeklySummary(squad);
  // A rank that is missing or 0 reads as not on the board, so no "第 0" can appear.
  const rank = `我的名次 ${myRank ? `第 ${myRank}` : "未上榜"}`;
  // The expected share is shown once the pool is open. With rank 3, 2 contributions and 12 SE
  // expected, the line reads "我的名次 第 3 · 本周 2 次 · 预计 12 SE"; with the pool still closed it ends
  // after the count.
  const standing = poolOpened ? [`本周 ${myCount} 次`, `预计 ${estimatedSe} SE`] : [`本周 ${myCount} 次`];
  // A circle whose share still waits to be fetched is no longer this week's.
  const mine = [rank, ...(settled ? [`${myCount} 次`, "已结算"] : standing)].join(" · ");
  return (
    <Pressable role="button" onPress={onOpen} style={({ pressed }) => [styles.block, pressed && h5Styles.pressed]}>
      <Head subtitle={`${squad.sleepType} · ${memberCount}/${maxMembers} 人 · ${squadNights}/${targetCount}`} isOpen />
      <H5Progress value={squad.poolProgress} />
      <AppText style={styles.note}>{mine}</AppText>
    </Pressable>
  );
}

interface Props extends SquadSeeker {
  /**
   * Handed to useSquad as isShown: the refresh on showing waits until this is true.
   */
  isActive: boolean;
  /** The circle is read anew when this changes, as after something was shared. */
  refreshKey?: number;
  onOpenDetail: () => void;
}

/** The circle's card among those of the tab. */
export function SquadCard({ isActive, refreshKey, onOpenDetail, ...seeker }: Props) {
  const welcome = "已加入眠友圈，本周一起攒 120 次开启能量池";
  // The rest of the props (sleepType, mainConcern, onRequireLogin) go through untouched, since
  // joining needs them and the card itself reads just sleepType.
  const circle = useSquad({ isShown: isActive, refreshKey, welcome, ...seeker });
  const { squad, joinStatus, joinMessage, pendingClaim, isJoining, isOutOfReach } = circle;
  // A circle already in the store comes before the connection check, so a failed refresh leaves
  // the last known circle on screen instead of replacing it with the reload notice.
  if (squad) {
    return (
      <View style={styles.block}>
        <Joined squad={squad} onOpen={onOpenDetail} />
        {pendingClaim ? (
          <Button
            label={`领取上周分成 ${pendingClaim.rewardSe} SE`}
            size="sm"
            loading={circle.isClaiming}
            onPress={() => void circle.claim()}
          />
        ) : null}
      </View>
    );
  }
  // Blocked means the user has left this week. It outranks a failed refresh below, because a
  // reload button would hide the reason why joining is closed; the button then leads to the
  // details instead.
  const isBlocked = joinStatus === "blocked";
  // With no circle stored and the last refresh failed, nobody can tell whether the user is in one.
  // Inviting him to join here could contradict the server, so only a reload is offered.
  if (isOutOfReach && !isBlocked) {
    return (
      <View style={styles.block}>
        <Head subtitle={OUT_OF_REACH} />
        <Button label="重新加载" variant="ghost" size="sm" onPress={() => void circle.look()} />
      </View>
    );
  }
  const invitation = `加入「${seeker.sleepType}」眠友圈，本周一起攒 120 次，开启 500 SE 能量池`;
  return (
    <View style={styles.block}>
      <Head subtitle="按睡眠类型匹配，每圈最多 50 人" />
      <AppText style={styles.note}>
        {isBlocked ? (joinMessage ?? "本周已退出，不能再加入同类型眠友圈") : invitation}
      </AppText>
      {isBlocked ? (
        <Button label="查看规则" variant="ghost" size="sm" onPress={onOpenDetail} />
      ) : (
        <Button
          label={isJoining ? "分配中…" : "随机加入"}
          variant="secondary"
          size="sm"
          style={h5Styles.quietButton}
          disabled={isJoining}
          onPress={() => void circle.join()}
        />
      )}
    </View>
  );
}

const { rowTitle, secondary } = Typography.styles;
const styles = StyleSheet.create({
  block: { gap: Spacing.md },
  head: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...rowTitle, fontWeight: "600", color: Colors.text.primary },
  note: { ...secondary, color: Colors.text.muted },
});
