/*
 * Turns the state of the feed into the rows below the tab's cards. feedRows picks one case, from
 * asking for a login through loading, failure and emptiness to the posts themselves, and the small
 * components draw it. Their buttons for reloading go back to loadFeed, whose changes to the feed
 * decide the next rows.
 */
import type { ReactNode } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { AppText, Button, Colors, EmptyState, FeedSkeleton, openPage, Spacing, TextLink, Typography } from "@/ui";
import { shareLastNightStory } from "../requests";
import type { Feed } from "./feedState";
import { loadFeed } from "./loadFeed";
import { DiscoverPostCard } from "./post/DiscoverPostCard";

const refresh = () => void loadFeed("refresh");
const loadMore = () => void loadFeed("more");

const CircleIsEmpty = () => (
  <EmptyState
    icon="star"
    title="朋友圈还很安静"
    subtitle="这里只看你、你关注的人和本周眠友圈。加入眠友圈，或去排行里关注同路人。"
    actionLabel="分享昨夜故事"
    onAction={shareLastNightStory}
  />
);

const AskToLogIn = ({ isGuest }: { isGuest: boolean }) => (
  <EmptyState
    icon="settings"
    title="登录后进入朋友圈"
    subtitle={`${isGuest ? "当前是游客模式，" : ""}登录后可查看、发布和点赞动态。`}
    actionLabel="前往登录 / 设置"
    onAction={() => openPage("settings")}
  />
);

const NotLoaded = ({ isOffline, message }: { isOffline: boolean; message: string }) => (
  <EmptyState
    icon={isOffline ? "offline" : "star"}
    title={isOffline ? "网络暂时离线" : "动态加载失败"}
    subtitle={message}
    actionLabel="重新加载"
    onAction={refresh}
  />
);

/**
 * For a reload that failed while posts are still held: they stay below, and the retry link gives
 * way to a spinner while it runs.
 */
const KeptNote = ({ message, isRefreshing }: { message: string; isRefreshing: boolean }) => (
  <View style={styles.note}>
    <AppText style={styles.noteText}>{`${message} 已保留当前动态。`}</AppText>
    {isRefreshing ? (
      <ActivityIndicator size="small" color={Colors.brand.primaryLight} />
    ) : (
      <TextLink label="重试" onPress={refresh} />
    )}
  </View>
);

const More = ({ isLoading }: { isLoading: boolean }) => (
  <Button
    label={isLoading ? "加载中…" : "加载更多"}
    accessibilityLabel="加载更多动态"
    variant="ghost"
    fullWidth
    disabled={isLoading}
    onPress={loadMore}
  />
);

/** What stands below the cards of the tab: the posts, or why there are none. */
export function feedRows(feed: Feed): ReactNode[] {
  const { posts, load, message, subjectType, nextCursor, isLoadingMore, isRefreshing } = feed;
  const isOffline = load === "offline";
  const hasFailed = isOffline || load === "error";
  // Stands before the look at the posts, so any still held are not drawn for someone who has to
  // log in.
  if (load === "auth_required") return [<AskToLogIn key="login" isGuest={subjectType === "guest"} />];
  if (!posts.length) {
    // With no posts, "error" shows the skeleton while refreshing and the failure otherwise;
    // "ready" and "empty" both end at the empty circle.
    if (load === "loading" || (hasFailed && isRefreshing)) return [<FeedSkeleton key="loading" />];
    if (hasFailed) return [<NotLoaded key="failed" {...{ isOffline, message }} />];
    return [<CircleIsEmpty key="empty" />];
  }
  // React draws nothing for false or null, so the note and the button simply drop out. A cursor of
  // "0" is a filled string and still brings the button. A post without a remoteId takes its key
  // from its place, such as "new 0".
  return [
    hasFailed && <KeptNote key="note" {...{ message, isRefreshing }} />,
    posts.map((post, index) => <DiscoverPostCard key={post.remoteId ?? `new ${index}`} post={post} />),
    nextCursor && load === "ready" && <More key="more" isLoading={isLoadingMore} />,
  ];
}

const styles = StyleSheet.create({
  note: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    marginBottom: Spacing.md,
    padding: Spacing.md,
    borderRadius: 14,
    backgroundColor: Colors.semantic.warningGlow,
  },
  noteText: { ...Typography.styles.secondary, flex: 1, color: Colors.text.primary },
});
