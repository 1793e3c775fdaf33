/*
 * Shows the circle in full: its body for a member, or else a reload notice, the reason for being
 * blocked, or the invitation to join. useSquad supplies the circle and its server calls, useMember
 * the member whose profile is open, and two further sheets, for the rules and for that profile,
 * are drawn inside this one. Leaving runs from a confirmation to the store, and the sheet closes
 * only if the store reports success. Navigation elsewhere is passed in by the parent, apart from a
 * member's garden, which is opened from here.
 */
import { useState } from "react";
import { StyleSheet } from "react-native";
import type { DiscoverPost } from "@/features/play/social/posts/types";
import { leaveSleepSquad } from "@/features/play/social/squad/squadStore";
import { alert } from "@/platform/alert";
import { AppSheet, AppText, Button, Colors, openPage, Pressable, Spacing, showToast, Typography } from "@/ui";
import { Info } from "@/ui/lineIcons";
import { DiscoverProfileSheet } from "../feed/sheets/DiscoverProfileSheet";
import { toProfile } from "./member";
import { SquadBody } from "./SquadBody";
import { SquadRules } from "./SquadRules";
import { useMember } from "./useMember";
import { OUT_OF_REACH, type SquadSeeker, useSquad } from "./useSquad";

interface Props extends SquadSeeker {
  visible: boolean;
  /** What the tab has loaded, for the members' pages. */
  feedPosts?: readonly DiscoverPost[];
  /** Each of these puts the sheet away. */
  onClose: () => void;
  /**
   * The sheet merely calls this and the next two; closing it is up to the functions passed in.
   */
  onShareLastNight: () => void;
  onPublish: () => void;
  onOpenMyGalaxy: () => void;
}

export function SquadSheet(props: Props) {
  // What remains in seeker is just what useSquad needs to find a circle and to ask for a login.
  const { visible, feedPosts = [], onClose, onShareLastNight, onPublish, onOpenMyGalaxy, ...seeker } = props;
  const circle = useSquad({ isShown: visible, welcome: "已加入眠友圈", ...seeker });
  const { squad, joinStatus, joinMessage, pendingClaim, isJoining, isOutOfReach } = circle;
  const [areRulesOpen, setRulesOpen] = useState(false);
  const { member, isMemberOpen, openMember, closeMember, toggleFollow } = useMember();
  // Only posts already loaded by the tab are counted, so the number and the three recent posts in
  // the profile cover that part of the member's posts, not a fresh query.
  const posts = feedPosts.filter(({ authorId }) => authorId === member?.authorId);
  // As on the card, blocked is tested together with the failed refresh, so that someone who has
  // left reads the reason and not the reload notice.
  const isBlocked = joinStatus === "blocked";
  const invitation = `将按「${seeker.sleepType}」随机编入未满员眠友圈。每圈最多 50 人，本周目标 120 次，开启 500 SE 能量池。`;

  // The sheet stays open on failure, since the user still belongs to the circle and needs to be
  // able to try again.
  async function leave() {
    if (await leaveSleepSquad()) onClose();
    else showToast("没有退出，请稍后重试");
  }
  // Both layers are put away, the profile first and then this sheet, before the garden opens, so
  // that neither is left lying over the new page.
  function visitGarden(peerId: string) {
    closeMember();
    onClose();
    openPage("peerGarden", { peerId });
  }
  // Leaving costs the week's contributions and can't be made good before the next week, so nothing
  // is sent until the destructive button is pressed.
  const askToLeave = () =>
    alert("退出眠友圈", "退出后本周贡献作废，且本周不能再加入同类型眠友圈。确定吗？", [
      { text: "取消", style: "cancel" },
      { text: "退出", style: "destructive", onPress: () => void leave() },
    ]);

  // The body's key follows visible, so it is mounted afresh at each opening and closing and
  // whatever state it held is dropped. A press on the user's own row leads to his own page; any
  // other row is turned into a profile first, with the circle's sleep type to fall back on.
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="眠友圈"
      titleAccessory={
        <Pressable role="button" aria-label="眠友圈规则" onPress={() => setRulesOpen(true)} style={styles.info}>
          <Info size={18} color={Colors.text.secondary} />
        </Pressable>
      }
      contentStyle={styles.content}
    >
      {squad ? (
        <SquadBody
          key={String(visible)}
          squad={squad}
          pendingClaim={pendingClaim}
          isClaiming={circle.isClaiming}
          onClaim={() => void circle.claim()}
          onShareLastNight={onShareLastNight}
          onPublish={onPublish}
          onOpenMember={(row) => (row.isMe ? onOpenMyGalaxy() : openMember(toProfile(row, squad.sleepType)))}
          onLeave={askToLeave}
        />
      ) : isOutOfReach && !isBlocked ? (
        <>
          <AppText style={styles.text}>{OUT_OF_REACH}</AppText>
          <Button label="重新加载" variant="ghost" onPress={() => void circle.look()} fullWidth />
        </>
      ) : (
        <>
          <AppText style={styles.text}>
            {isBlocked ? (joinMessage ?? "本周已退出眠友圈，不能再加入。") : invitation}
          </AppText>
          {isBlocked ? null : (
            <Button
              label={isJoining ? "分配中…" : "随机加入"}
              disabled={isJoining}
              onPress={() => void circle.join()}
              fullWidth
            />
          )}
        </>
      )}
      <SquadRules visible={areRulesOpen} onClose={() => setRulesOpen(false)} />
      <DiscoverProfileSheet
        visible={isMemberOpen}
        onClose={closeMember}
        profile={member}
        postCount={posts.length}
        recentPosts={posts.slice(0, 3)}
        onToggleFollow={() => void toggleFollow()}
        onVisitGarden={visitGarden}
      />
    </AppSheet>
  );
}

const styles = StyleSheet.create({
  info: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
  content: { gap: Spacing.md },
  text: { ...Typography.styles.body, color: Colors.text.secondary },
});
