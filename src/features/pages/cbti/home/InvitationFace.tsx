/*
 * Invites a user without a plan to the programme, in one of two wordings, and stays hidden for a
 * while after being closed. The days on which a guest or an owner closed it and on which a plan
 * was last left are merged into the latest one; nothing is rendered until that lies far enough
 * back and the absence of a plan is certain. Recent nights only choose the text, not whether the
 * card shows. Closing stores today's date, which comes back through the subscribed state and hides
 * the card.
 */
import { StyleSheet, View } from "react-native";
import { civilDaysBetween } from "@/core/time";
import { useStored } from "@/core/useStored";
import { CBTI_PLAN_NAME } from "@/features/mind/cbti/copy/options";
import { isSureOfNoPlan } from "@/features/mind/cbti/knownPlan";
import { cbtiToday, getCbtiStateSync } from "@/features/mind/cbti/store/planStore";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { getRecentSleepNights } from "@/features/nights/sleep/nightStore";
import { isInviteEligible } from "@/features/user/planMode/planEntryRules";
import { AppText, Colors, h5Styles, IconButton, Spacing, TextLink, Typography, useLive } from "@/ui";
import { MoonStar } from "@/ui/lineIcons";
import { closedByGuest, closeInvitation } from "./closedInvitation";

const QUIET_DAYS = 14;

/** Whether there were several bad nights within the last seven. */
function hasReason(isAdult: boolean | null, today: string): boolean {
  const { current, ui } = getCbtiStateSync();
  if (current?.plan) return false;
  return isInviteEligible({
    isAdult: isAdult ?? undefined,
    today,
    lastExitDate: current?.lastExit?.exitedOn,
    lastInviteDismissedDate: ui.inviteDismissedOn,
    recentNights: getRecentSleepNights(7).map(({ nightDate, latencyMinutes, awakeMinutes }) => ({
      nightDate,
      solMin: latencyMinutes,
      wasoMin: awakeMinutes,
    })),
  });
}

export function InvitationFace({ isAdult, onOpenJoin }: { isAdult: boolean | null; onOpenJoin: () => void }) {
  const closedByUser = useCbtiState(({ ui }) => ui.inviteDismissedOn);
  // Who has just left, maybe in danger, isn't asked back either.
  const leftOn = useCbtiState(({ current }) => current?.lastExit?.exitedOn);
  // Missing dates become empty strings, which sort before every date, so the last element is the
  // latest one; with all three missing it is empty and the waiting rule doesn't apply.
  const closedOn = [useStored(closedByGuest), closedByUser, leftOn]
    .map((date) => date ?? "")
    .sort()
    .at(-1);
  const today = useLive(cbtiToday);
  const isSure = useLive(isSureOfNoPlan);
  const isUrgent = useLive(() => hasReason(isAdult, today));
  // Closed 13 days ago still hides the card, 14 days ago shows it again. The return stands below
  // all hooks, since React needs them called in the same order on every render.
  if (!isSure || (closedOn && civilDaysBetween(closedOn, today) < QUIET_DAYS)) return null;
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <MoonStar size={20} color={Colors.brand.primaryLight} />
        <AppText role="heading" style={[h5Styles.kicker, styles.title]}>
          {CBTI_PLAN_NAME}
        </AppText>
        <IconButton
          icon="x"
          accessibilityLabel="关闭邀请"
          onPress={() => closeInvitation(today)}
          style={styles.corner}
        />
      </View>
      <AppText style={styles.text}>
        {isUrgent
          ? "这一周有好几晚睡得不太顺。有一套不靠吃药、按你自己的数据每周调整的方法，要不要了解一下？"
          : "想把睡眠作息调稳，可以先了解这套 6 周计划；开始前会先做一段筛查。"}
      </AppText>
      <View style={styles.way}>
        <TextLink label="了解一下" onPress={onOpenJoin} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.sm },
  head: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  title: { flex: 1 },
  corner: { margin: -10 },
  text: { ...Typography.styles.secondary, fontFamily: Typography.fontFamily.body, color: Colors.text.secondary },
  way: { alignItems: "flex-start" },
});
