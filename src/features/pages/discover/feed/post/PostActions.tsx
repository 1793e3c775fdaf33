/*
 * Draws the row of actions under a post: like, comment, tip, share and report. All of them share
 * one button, which takes its look from a few props; what a press does lies in the feed's
 * functions or on another page. The numbers come from the post, so they change when the feed state
 * does.
 */
import { useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import type { DiscoverPost } from "@/features/play/social/posts/types";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import { AppText, Colors, h5Styles, openPage, Pressable, Typography, useStackedLayout } from "@/ui";
import { Flag, Heart, MessageCircle, Share2, Star } from "@/ui/lineIcons";
import { openComments } from "../comments";
import { useRunning } from "../feedState";
import { toggleLike } from "../likes";
import { reportPost } from "../report";
import { sharePost } from "../share";

const SIZE = 18;
const { secondary } = Colors.text;
const LIKED = Colors.semantic.error;
const TIPPED = Colors.brand.secondary;

interface ActionProps {
  Icon: typeof Heart;
  text: string;
  label: string;
  onPress: () => void;
  /** The colour of what has been done: the icon is filled with it. */
  lit?: string;
  /**
   * Only given for an icon that moves; without it the icon is drawn with no animated view around
   * it.
   */
  scale?: Animated.Value;
  /**
   * Locks the button and is announced to screen readers as well.
   */
  isBusy?: boolean;
}

/**
 * Without lit the icon is a grey outline; with it, outline, filling and text all take that colour.
 * The text shrinks to fit its one line, since up to five buttons share the width.
 */
function Action({ Icon, text, label, onPress, lit, scale, isBusy }: ActionProps) {
  const isStacked = useStackedLayout();
  const icon = <Icon size={SIZE} color={lit ?? secondary} fill={lit ?? "none"} strokeWidth={1.8} />;
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={isBusy}
      disabled={isBusy}
      onPress={onPress}
      style={({ pressed }) => [styles.action, isStacked && styles.stacked, pressed && h5Styles.pressed]}
    >
      {scale ? <Animated.View style={{ transform: [{ scale }] }}>{icon}</Animated.View> : icon}
      <AppText numberOfLines={1} adjustsFontSizeToFit style={[styles.text, lit !== undefined && { color: lit }]}>
        {text}
      </AppText>
    </Pressable>
  );
}

/**
 * The low friction makes the icon swing past its goal before it rests. The animation runs on the
 * native side, so a busy script doesn't make it stutter.
 */
const spring = (scale: Animated.Value, toValue: number) =>
  Animated.spring(scale, { toValue, friction: 3, useNativeDriver: true });

/** What can be done with a post. */
export function PostActions({ post }: { post: DiscoverPost }) {
  const { id, liked, likes, comments, commentCount, tips, ownedByMe } = post;
  // The key must be spelled just as toggleLike passes it to once; with another spelling the heart
  // would never be locked during a request.
  const isLiking = useRunning(`like ${id}`);
  // Made once for as long as the row is mounted. A new value with each drawing would cut off the
  // beat when the changed like count arrives.
  const [heart] = useState(() => new Animated.Value(1));
  // The heart swells to 1.4 and returns to 1 without waiting for the server. It does so for a like
  // taken back as well.
  function like() {
    Animated.sequence([spring(heart, 1.4), spring(heart, 1)]).start();
    void toggleLike(id);
  }
  // The comment figure falls back to the number of comments at hand when commentCount is 0. The
  // star lights up once there are tips, and shows their sum in place of the word. One's own post
  // has no report button, so four actions share the row.
  return (
    <View style={styles.row}>
      <Action
        Icon={Heart}
        text={String(likes)}
        label={liked ? "取消点赞" : "点赞"}
        lit={liked ? LIKED : undefined}
        scale={heart}
        isBusy={isLiking}
        onPress={like}
      />
      <Action
        Icon={MessageCircle}
        text={String(commentCount || comments.length)}
        label="评论"
        onPress={() => openComments(id)}
      />
      <Action
        Icon={Star}
        text={tips > 0 ? formatEnergyFull(tips) : "打赏"}
        label="打赏"
        lit={tips > 0 ? TIPPED : undefined}
        onPress={() => openPage("postTip", { postId: id })}
      />
      <Action Icon={Share2} text="分享" label="分享" onPress={() => void sharePost()} />
      {ownedByMe ? null : <Action Icon={Flag} text="举报" label="举报动态" onPress={() => reportPost(post)} />}
    </View>
  );
}

/**
 * The negative margin lets the outer buttons reach 8 beyond the text on both sides, and equal flex
 * gives each the same share of the width.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", marginHorizontal: -8 },
  action: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 5,
    minWidth: 0,
    minHeight: 44,
  },
  stacked: { flexDirection: "column", gap: 2 },
  text: { ...Typography.styles.caption, flexShrink: 1, color: secondary },
});
