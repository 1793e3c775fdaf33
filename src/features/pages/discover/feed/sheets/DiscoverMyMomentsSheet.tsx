/*
 * Shows the user's own profile, a timeline of nights with a mark on those already shared, and the
 * posts of his that the feed holds. Profile, nights and feed come from separate stores and are
 * joined here at render; nothing is written. The buttons close this sheet and hand over to the
 * publisher or to the story of last night.
 */
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { useSleepConsumption } from "@/features/nights/sleep/useSleepConsumption";
import { publishedNights } from "@/features/play/social/nights/publishedNights";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { userProfile } from "@/features/user/profile/profileStore";
import {
  AppSheet,
  AppText,
  Borders,
  Button,
  Colors,
  H5SectionHeader,
  type PageProps,
  Spacing,
  Typography,
  UserAvatar,
  useLive,
} from "@/ui";
import { Check } from "@/ui/lineIcons";
import { buildGalaxyTimeline, type GalaxyTimelineEntry } from "../../lastNight/galaxyTimeline";
import { openBlankPublisher, shareLastNightStory } from "../../requests";
import { useFeed } from "../feedState";

/**
 * One row of the timeline, read out as a single element. The headline is cut to one line, and the
 * line of figures is left out when there are none.
 */
function Night({ label, score, durationLabel, published, headline }: GalaxyTimelineEntry) {
  // Compared with undefined so that a score of 0 still shows. 82 with "7h" gives "82 分 · 7h";
  // without a score "7h" stands alone.
  const figures = [score !== undefined && `${score} 分`, durationLabel].filter(Boolean).join(" · ");
  return (
    <View accessible style={styles.row}>
      <View style={styles.line}>
        <AppText style={styles.title}>{label}</AppText>
        {published ? <Check size={14} color={Colors.semantic.success} /> : null}
        <AppText style={styles.quiet}>{published ? "已分享" : "未分享"}</AppText>
      </View>
      <AppText numberOfLines={1} style={styles.text}>
        {headline}
      </AppText>
      {figures ? <AppText style={styles.quiet}>{figures}</AppText> : null}
    </View>
  );
}

/** Of his posts only those are known that the tab has read. */
function NoPosts({ onPublish }: { onPublish: () => void }) {
  const { load, nextCursor } = useFeed((feed) => feed);
  // The three states in which the list can't be relied on; any other counts as read.
  const isRead = !["loading", "error", "offline"].includes(load);
  // A cursor means that older posts wait on the server, and his may be among them. Only without
  // one may the sheet say that he has published nothing; otherwise it speaks of the recent posts.
  const areNone = isRead && !nextCursor;
  return (
    <View style={styles.empty}>
      <AppText style={styles.quiet}>
        {areNone ? "还没有发布动态" : isRead ? "最近的动态里没有你的" : "动态还没有加载出来"}
      </AppText>
      <Button label={areNone ? "发第一条朋友圈" : "发朋友圈"} variant="secondary" fullWidth onPress={onPublish} />
    </View>
  );
}

/** The user's own page: who he is to others, his nights, and what he has shared. */
export default function DiscoverMyMomentsSheet({ visible, onClose }: PageProps<"myMoments">) {
  const { nickname, bio, avatar, avatarUri, gender } = useStored(userProfile);
  const lastNight = useLive(() => getLastNightDate());
  // When this holds, each night gets an undefined score. It is set after the spread of the night,
  // or the night's own score would win.
  const isScoreHidden = useLive(() => planBlocksNow("sleepScorePrimary"));
  // Handed visible, so the hook knows whether the sheet is open.
  const { allNights } = useSleepConsumption(visible);
  // The published nights are an input of their own, so a night that gets published changes its
  // mark at the next render.
  const timeline = buildGalaxyTimeline(allNights, useStored(publishedNights), lastNight);
  // ownedByMe is also set by publishPost when it puts a new post into the feed, so that post
  // appears here without a reload.
  const posts = useFeed((feed) => feed.posts).filter(({ ownedByMe }) => ownedByMe);
  // Makes a handler and opens nothing yet, which is why it can be called during render. At the
  // press this sheet closes before the next one opens.
  const then = (open: () => void) => () => {
    onClose();
    open();
  };
  // Without nights the whole timeline goes, its heading and share button included; the section of
  // posts stays and shows NoPosts when it is empty.
  return (
    <AppSheet visible={visible} onClose={onClose} title="我的zu" maxHeight="88%">
      <View style={styles.person}>
        <UserAvatar avatar={avatar} avatarUri={avatarUri} gender={gender} size={48} />
        <View style={styles.names}>
          <AppText style={styles.title}>{nickname}</AppText>
          <AppText numberOfLines={2} style={styles.quiet}>
            {bio || "还没有简介"}
          </AppText>
        </View>
      </View>
      {timeline.length ? (
        <>
          <H5SectionHeader title="睡眠故事时间轴" />
          {timeline.map((night) => (
            <Night key={night.nightDate} {...night} score={isScoreHidden ? undefined : night.score} />
          ))}
          <Button label="分享昨夜故事" variant="secondary" fullWidth onPress={then(shareLastNightStory)} />
        </>
      ) : null}
      <H5SectionHeader title="我的动态" />
      {posts.length ? null : <NoPosts onPublish={then(openBlankPublisher)} />}
      {posts.map(({ id, time, content, badge }) => (
        <View key={id} style={styles.row}>
          <AppText style={styles.quiet}>{time}</AppText>
          <AppText style={styles.text}>{content}</AppText>
          {badge ? <AppText style={styles.badge}>{badge}</AppText> : null}
        </View>
      ))}
    </AppSheet>
  );
}

/**
 * title takes the free width, which pushes the check and the words beside it in a night's row to
 * the far end.
 */
const styles = StyleSheet.create({
  person: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  names: { flex: 1, minWidth: 0 },
  row: { gap: 2, paddingVertical: Spacing.md, ...Borders.dividerBottom },
  line: { flexDirection: "row", alignItems: "center", gap: 4 },
  title: { ...Typography.styles.rowTitle, flex: 1, color: Colors.text.primary },
  text: { ...Typography.styles.body, color: Colors.text.primary },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
  badge: { ...Typography.styles.caption, color: Colors.brand.primaryLight },
  empty: { gap: Spacing.md },
});
