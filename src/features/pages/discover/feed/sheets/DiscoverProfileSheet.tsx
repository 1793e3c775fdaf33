/*
 * Shows somebody's profile as it is known from one of his posts: face, figures, follow button, a
 * few posts, and a way to his garden if it may be visited. The outer component draws nothing
 * without a profile, so the inner one can run its hooks on one that is there. Following and
 * visiting are left to the caller; only the question whether the garden is open is asked here.
 * Counts and empty lists are worded by whether the feed has been read to its end.
 */
import { LinearGradient } from "expo-linear-gradient";
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { isPeerVisitable } from "@/features/play/garden/peers/visits";
import { isDreamAcademyEnabledSync } from "@/features/play/nightSchool/preferences";
import type { DiscoverPost } from "@/features/play/social/posts/types";
import {
  AppSheet,
  AppText,
  Button,
  Colors,
  CoverGradients,
  H5SectionHeader,
  Radius,
  Spacing,
  TagColors,
  Typography,
  UserAvatar,
  useStackedLayout,
} from "@/ui";
import { isFeedWhole, useFeed } from "../feedState";
import { DiscoverHpBar } from "../post/DiscoverHpBar";

/**
 * Also gives the radius of 36 that makes the picture round, and the distance by which the body
 * moves up over the cover. A change here moves all three together.
 */
const AVATAR = 72;

export interface DiscoverProfileSheetProps {
  visible: boolean;
  onClose: () => void;
  /**
   * The post stands for its author: name, bio and followers are read from it.
   */
  profile: DiscoverPost | null;
  /** How many posts of his the tab has read. */
  postCount: number;
  /** His posts that stand below. */
  recentPosts: readonly DiscoverPost[];
  onToggleFollow: () => void;
  /**
   * Called with an id alone, as the button is not drawn without one.
   */
  onVisitGarden: (authorId: string) => void;
}

/** Whether one may visit the garden; asked of others alone, and only while the sheet is open. */
function useVisitable(authorId: string | undefined): boolean {
  // Holds the id of the author whose garden is open, not a yes or no. A yes for one author can
  // then never show the button on another's profile.
  const [visitable, setVisitable] = useState<string>();
  useEffect(() => {
    // Nothing is asked without an id or with the academy switched off.
    if (!authorId || !isDreamAcademyEnabledSync()) return;
    // Belongs to this run of the effect. Once the author changes or the sheet closes, an answer
    // that is still on its way is dropped.
    let isWanted = true;
    // A no clears an earlier yes for the same author.
    void isPeerVisitable(authorId).then((isOpen) => isWanted && setVisitable(isOpen ? authorId : undefined));
    return () => {
      isWanted = false;
    };
  }, [authorId]);
  // While the sheet is closed the id is undefined and this is false. Opened again for the same
  // author, the last yes holds until the new answer comes.
  return authorId !== undefined && visitable === authorId;
}

const Count = ({ count, label }: { count: number | string; label: string }) => (
  <View accessible style={styles.count}>
    <AppText style={styles.number}>{count}</AppText>
    <AppText style={styles.quiet}>{label}</AppText>
  </View>
);

/**
 * Takes the profile as not null; the exported component below sees to that.
 */
function Profile({ profile, ...props }: DiscoverProfileSheetProps & { profile: DiscoverPost }) {
  const { visible, onClose, postCount, recentPosts, onToggleFollow, onVisitGarden } = props;
  const { id, authorId, ownedByMe, followed } = profile;
  // Decides how far the count can be trusted. Four posts read show as "4" when the feed is whole
  // and as "4+" when it isn't; none read show as "0" or "—".
  const isWhole = useFeed(isFeedWhole);
  // The hook has to run at each render, so the conditions go into its argument: a closed sheet or
  // the user's own profile passes undefined.
  const canVisit = useVisitable(visible && !ownedByMe ? authorId : undefined);
  // Of large letters two lines say nothing.
  const lines = useStackedLayout() ? undefined : 2;
  // The remainder keeps the index inside the list, so a given id gets the same colour each time.
  // An index that finds nothing, such as -1, falls back to the first gradient.
  const [cover] = CoverGradients[id % CoverGradients.length] ?? CoverGradients[0];
  // Two hex digits of opacity are put behind the colour, so it has to be of the form #RRGGBB: 00
  // is clear, 3D is 61 of 255, about 24%. The glow fades out at both ends.
  return (
    <AppSheet visible={visible} onClose={onClose} title={profile.name} maxHeight="85%">
      <LinearGradient colors={[`${cover}00`, `${cover}3D`, `${cover}00`]} style={styles.cover} />
      <View style={styles.body}>
        <UserAvatar
          avatar={profile.avatarEmoji}
          avatarUri={profile.avatarUri}
          gender={profile.gender}
          size={AVATAR}
          style={styles.avatar}
        />
        <AppText style={styles.type}>{profile.sleepType}</AppText>
        {profile.bio ? <AppText style={styles.bio}>{profile.bio}</AppText> : null}
        <View style={styles.wide}>
          <DiscoverHpBar score={profile.sleepScore} />
        </View>
        <View style={styles.counts}>
          <Count count={isWhole ? postCount : postCount ? `${postCount}+` : "—"} label="动态" />
          <Count count={profile.followers} label="粉丝" />
          <Count count={profile.following} label="关注" />
        </View>
        <Button
          label={followed ? "已关注" : "关注"}
          variant={followed ? "ghost" : "primary"}
          fullWidth
          onPress={onToggleFollow}
        />
        {canVisit && authorId ? (
          <Button label="看看他的园" variant="secondary" fullWidth onPress={() => onVisitGarden(authorId)} />
        ) : null}
        <View style={styles.wide}>
          <H5SectionHeader title="TA的动态" />
          {recentPosts.length ? null : (
            <AppText style={styles.quiet}>{isWhole ? "暂无动态" : "还没有读到 TA 的动态"}</AppText>
          )}
          {recentPosts.map((post) => (
            <View key={post.id} style={styles.post}>
              <AppText numberOfLines={lines} style={styles.text}>
                {post.content}
              </AppText>
              <AppText style={styles.quiet}>{post.time}</AppText>
            </View>
          ))}
        </View>
      </View>
    </AppSheet>
  );
}

/** Somebody whom one meets in the feed or in the circle. */
export const DiscoverProfileSheet = ({ profile, ...props }: DiscoverProfileSheetProps) =>
  profile && <Profile profile={profile} {...props} />;

/**
 * The cover's negative margins let it reach beyond the space that the sheet leaves around its
 * content.
 */
const styles = StyleSheet.create({
  /** A glow behind the face: a plane of this colour would be a lamp at night. */
  cover: { height: 100, marginTop: -Spacing.sm, marginHorizontal: -Spacing.lg },
  body: { alignItems: "center", gap: Spacing.md, marginTop: -AVATAR },
  avatar: { borderRadius: AVATAR / 2, backgroundColor: Colors.bg.card2 },
  type: {
    ...Typography.styles.caption,
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: Radius.tag,
    overflow: "hidden",
    ...TagColors.primary,
  },
  bio: { ...Typography.styles.body, textAlign: "center", color: Colors.text.secondary },
  wide: { alignSelf: "stretch" },
  counts: { flexDirection: "row", alignSelf: "stretch" },
  count: { flex: 1, alignItems: "center" },
  number: { ...Typography.styles.metric, fontWeight: "700", color: Colors.text.primary },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
  post: { gap: 4, marginBottom: Spacing.xl },
  text: { ...Typography.styles.body, color: Colors.text.primary },
});
