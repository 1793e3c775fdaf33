/*
 * Fills the profile sheet for the author whom the feed holds as chosen. It picks that author's
 * posts out of those already read, counts them all and passes on the first three, in the order of
 * the feed. It loads nothing itself.
 */
import type { DiscoverPost } from "@/features/play/social/posts/types";
import { openPage, type PageProps } from "@/ui";
import { useFeed } from "../feedState";
import { toggleFollow } from "../follow";
import { DiscoverProfileSheet } from "./DiscoverProfileSheet";

/** Without an id a name is all that there is. */
const isBy = (author: DiscoverPost | null) => (post: DiscoverPost) =>
  author?.authorId && post.authorId ? post.authorId === author.authorId : post.name === author?.name;

/** The author of a post. */
export default function AuthorPage({ visible, onClose }: PageProps<"postAuthor">) {
  const author = useFeed((feed) => feed.author);
  const posts = useFeed((feed) => feed.posts).filter(isBy(author));
  function visitGarden(peerId: string) {
    // This page closes first, so the garden doesn't open on top of it.
    onClose();
    openPage("peerGarden", { peerId });
  }
  return (
    <DiscoverProfileSheet
      visible={visible}
      onClose={onClose}
      profile={author}
      postCount={posts.length}
      recentPosts={posts.slice(0, 3)}
      onToggleFollow={() => author && void toggleFollow(author.id)}
      onVisitGarden={visitGarden}
    />
  );
}
