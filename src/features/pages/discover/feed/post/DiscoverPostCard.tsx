/*
 * Draws one post of the feed: author and follow button, text, photos, badge, sleep score and the
 * row of actions. The card holds no state of its own; presses hand the post or its id to the
 * feed's functions, and the change comes back as a new post. The author and badge parts are
 * exported because the publish sheet builds its preview from them.
 */
import { memo } from "react";
import { StyleSheet, View } from "react-native";
import type { DiscoverPost } from "@/features/play/social/posts/types";
import {
  AppText,
  BorderColor,
  Borders,
  Colors,
  h5Styles,
  Pressable,
  Radius,
  Spacing,
  TagColors,
  Typography,
  UserAvatar,
  useStackedLayout,
} from "@/ui";
import { UserPlus } from "@/ui/lineIcons";
import { showAuthor } from "../author";
import { toggleFollow } from "../follow";
import { DiscoverHpBar, isScored } from "./DiscoverHpBar";
import { PhotoGrid } from "./PhotoGrid";
import { PostActions } from "./PostActions";

const PLAIN = { backgroundColor: "transparent", color: Colors.text.muted };
/**
 * The Record type asks for an entry for every badge style, so a new style won't compile until it
 * has colours here.
 */
const BADGES: Record<DiscoverPost["badgeStyle"], { backgroundColor: string; color: string }> = {
  checkin: TagColors.primary,
  dream: TagColors.success,
  tip: TagColors.warning,
  "": PLAIN,
};

/**
 * An empty badge text draws nothing at all, whatever its style.
 */
export const PostBadge = ({ badge, badgeStyle }: Pick<DiscoverPost, "badge" | "badgeStyle">) => {
  const { backgroundColor, color } = BADGES[badgeStyle];
  // A badge without a style has no background, so its side padding is dropped too and the text
  // lines up with the post's left edge.
  return badge ? (
    <View style={[styles.badge, { backgroundColor }, badgeStyle === "" && styles.plain]}>
      <AppText style={[styles.badgeText, { color }]}>{badge}</AppText>
    </View>
  ) : null;
};

/**
 * Just the fields that are drawn, so that the publish sheet can pass a profile which isn't a post
 * yet.
 */
type Author = Pick<DiscoverPost, "avatarEmoji" | "avatarUri" | "gender" | "name" | "sleepType" | "time">;

/**
 * Returns the avatar and the names side by side without a box of their own: whoever uses it must
 * put them in a row and set the gap.
 */
export function PostAuthor({ avatarEmoji, avatarUri, gender, name, sleepType, time }: Author) {
  // Large letters leave the tag no room beside the name.
  const isStacked = useStackedLayout();
  // Name, tag and time are held to one line each. Beside each other, the tag takes at most 48% of
  // the row and doesn't shrink, so a long name is cut first; stacked, the tag may use the full
  // width.
  return (
    <>
      <UserAvatar avatar={avatarEmoji} avatarUri={avatarUri} gender={gender} size={35} />
      <View style={styles.names}>
        <View style={[styles.nameRow, isStacked && styles.nameColumn]}>
          <AppText numberOfLines={1} style={styles.name}>
            {name}
          </AppText>
          <View style={[styles.type, isStacked && styles.wideType]}>
            <AppText numberOfLines={1} style={styles.typeText}>
              {sleepType}
            </AppText>
          </View>
        </View>
        <AppText numberOfLines={1} style={styles.time}>
          {time}
        </AppText>
      </View>
    </>
  );
}

/**
 * Takes the post's id, not the author's: toggleFollow looks the post up itself and finds the
 * author there. The button isn't locked while the request runs, and it shows whatever the feed
 * state says, including a follow that is taken back.
 */
function FollowButton({ id, name, followed }: Pick<DiscoverPost, "id" | "name" | "followed">) {
  return (
    <Pressable
      role="button"
      aria-label={`${followed ? "取消关注" : "关注"} ${name}`}
      onPress={() => void toggleFollow(id)}
      style={({ pressed }) => [styles.followArea, pressed && h5Styles.pressed]}
    >
      <View style={[styles.follow, followed && styles.followed]}>
        {followed ? null : <UserPlus size={13} color={Colors.brand.primaryLight} />}
        <AppText style={[styles.followText, followed && { color: Colors.text.muted }]}>
          {followed ? "已关注" : " 关注"}
        </AppText>
      </View>
    </Pressable>
  );
}

/**
 * Drawn through memo below, which compares the post by identity. A change to a post must therefore
 * make a new object; one altered in place would leave the old card on the screen.
 */
function PostCard({ post }: { post: DiscoverPost }) {
  const { id, name, ownedByMe, followed, content, images, sleepScore } = post;
  // The optional parts are chosen with a ternary for a reason: images.length && … would yield a
  // bare 0 for a post without photos, and React Native can't draw that outside a text. A post
  // without a usable score gets no bar here, so the dash for an unknown one doesn't appear in the
  // feed.
  return (
    <View style={styles.card}>
      <View style={styles.header}>
        <Pressable
          role="button"
          aria-label={`查看 ${name} 的主页`}
          onPress={() => showAuthor(post)}
          style={({ pressed }) => [styles.author, pressed && h5Styles.pressed]}
        >
          <PostAuthor {...post} />
        </Pressable>
        {ownedByMe ? null : <FollowButton id={id} name={name} followed={followed} />}
      </View>
      <AppText style={styles.content}>{content}</AppText>
      {images.length ? <PhotoGrid images={images} /> : null}
      <PostBadge {...post} />
      {isScored(sleepScore) ? <DiscoverHpBar score={sleepScore} /> : null}
      <PostActions post={post} />
    </View>
  );
}

/** The person and his words come first. A long feed is redrawn with every like; its other cards need not be. */
export const DiscoverPostCard = memo(PostCard);

/**
 * The touch areas are 44 high even where less is seen: the follow pill itself is only 30 and sits
 * in the middle of its area. minWidth 0 lets the column of names become narrower than its text,
 * without which a long name could push the follow button aside.
 */
const styles = StyleSheet.create({
  card: {
    gap: Spacing.md,
    marginBottom: Spacing.lg,
    paddingBottom: Spacing.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: BorderColor.interactive,
  },
  header: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  author: { flex: 1, flexDirection: "row", alignItems: "center", gap: 10, minWidth: 0, minHeight: 44 },
  names: { flex: 1, minWidth: 0 },
  nameRow: { flexDirection: "row", alignItems: "center", gap: 6 },
  nameColumn: { flexDirection: "column", alignItems: "flex-start", gap: 2 },
  name: { ...Typography.styles.rowTitle, flexShrink: 1, color: Colors.text.primary },
  type: {
    flexShrink: 0,
    maxWidth: "48%",
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderRadius: Radius.tag,
    backgroundColor: Colors.brand.primaryGlow,
  },
  wideType: { maxWidth: "100%" },
  typeText: { ...Typography.styles.caption, color: Colors.brand.primaryLight },
  time: { ...Typography.styles.caption, color: Colors.text.muted },
  followArea: { justifyContent: "center", minHeight: 44 },
  follow: {
    flexDirection: "row",
    alignItems: "center",
    minHeight: 30,
    paddingHorizontal: 10,
    borderWidth: 1,
    borderColor: "transparent",
    borderRadius: Radius.pill,
    backgroundColor: Colors.brand.primaryGlow,
  },
  followed: { ...Borders.cardAccent, backgroundColor: Colors.bg.card2 },
  followText: { ...Typography.styles.caption, color: Colors.brand.primaryLight },
  content: { ...Typography.styles.body, color: Colors.text.primary },
  badge: { alignSelf: "flex-start", paddingHorizontal: 8, paddingVertical: 3, borderRadius: Radius.tag },
  plain: { paddingHorizontal: 0 },
  badgeText: Typography.styles.caption,
});
