/*
 * Holds the member whose profile is open and follows or unfollows him, showing the hoped-for
 * result at once. The server's answer then either corrects the numbers or brings back the earlier
 * state with a toast.
 */
import { useState } from "react";
import { toggleFollowUser } from "@/features/play/social/api/feedApi";
import { patchAuthorFollow } from "@/features/play/social/posts/follow";
import type { DiscoverPost } from "@/features/play/social/posts/types";
import { loadSleepSquadState } from "@/features/play/social/squad/squadStore";
import { showToast } from "@/ui";

/** The member whose page lies open; it still shows him while it goes. */
export function useMember() {
  // Kept apart from isMemberOpen, because closing must not empty the sheet while it slides away.
  const [member, setMember] = useState<DiscoverPost | null>(null);
  const [isMemberOpen, setOpen] = useState(false);
  const [isFollowing, setFollowing] = useState(false);

  async function toggleFollow() {
    // One request at a time: a second press during the first would start from a state not yet
    // confirmed. The user's own row can't be followed.
    if (!member?.authorId || member.ownedByMe || isFollowing) return;
    const { authorId } = member;
    /** Another member's page may lie open by the time of the answer. */
    const show = (next: DiscoverPost) => setMember((now) => (now?.authorId === authorId ? next : now));
    const hoped = patchAuthorFollow(member, authorId, !member.followed);
    show(hoped);
    setFollowing(true);
    const answer = await toggleFollowUser(authorId, !member.followed);
    setFollowing(false);
    if (answer.ok) {
      show(patchAuthorFollow(hoped, authorId, answer.data.followed, answer.data.counts));
      // The circle's rows carry follow data too, so they are loaded again to agree with the
      // profile.
      void loadSleepSquadState();
    } else {
      // Goes back to the member as he was before the press, unless another profile has been opened
      // meanwhile.
      show(member);
      showToast("关注操作失败，请稍后重试");
    }
  }
  function openMember(next: DiscoverPost) {
    setMember(next);
    setOpen(true);
  }
  return { member, isMemberOpen, openMember, closeMember: () => setOpen(false), toggleFollow };
}
