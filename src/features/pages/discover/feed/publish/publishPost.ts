/*
 * Takes the open draft from the press of the button to a post in the feed. publishPost checks it,
 * marks it as kept and takes hold of the session; then the photos go up, and send creates the post
 * with the names they got. The draft is removed only after the server has taken it, so each
 * earlier way out leaves it to be tried again. The run is keyed by draft id, which lets the user
 * write another draft meanwhile.
 */
import { createFeedPost } from "@/features/play/social/api/feedApi";
import { earlierOf } from "@/features/play/social/api/sendOnce";
import { isOffline } from "@/features/play/social/api/socialCall";
import type { FeedPost, ServerPostType } from "@/features/play/social/api/types";
import { markNightPublishedOnDiscover } from "@/features/play/social/nights/publishedNights";
import { adaptRemotePost } from "@/features/play/social/posts/discoverPost";
import { recordSquadFeedContribution } from "@/features/play/social/squad/squadStore";
import type { PublishType } from "@/features/talk/intents";
import { type ApiUserSession, captureApiUserSession } from "@/features/user/account/captures";
import { userProfile } from "@/features/user/profile/profileStore";
import { closePage } from "@/ui/pages";
import { showToast } from "@/ui/Toast";
import { formatPublishResonanceLine } from "../../lastNight/resonance";
import { askSecondEar, holdsForHelp } from "../ear";
import { changeFeed, getFeed, isRunning, once, type Tell } from "../feedState";
import { loadFeed } from "../loadFeed";
import { changeKept, drafts, endDraft, type PublishDraft } from "./drafts";
import { uploadPhotos } from "./photos";

/**
 * As a Record over PublishType it must name each type, or it doesn't compile.
 */
const SERVER_TYPES: Record<PublishType, ServerPostType> = {
  mood: "milestone",
  checkin: "check_in",
  dream: "dream_share",
  tip: "achievement",
};

/** 1 to 100; undefined for anything else. */
function readScore(typed: string): number | undefined {
  // A blank field and words such as "8x" both give NaN, which fails the comparisons below. "87.5"
  // passes, "0" and "101" don't.
  const score = typed.trim() ? Number(typed) : Number.NaN;
  return score >= 1 && score <= 100 ? score : undefined;
}

/** The figures of a check-in, as they stand under the post. */
export function badgeOf({ publishType, sleepDuration, sleepScoreInput }: PublishDraft): string {
  if (publishType !== "checkin") return "";
  const score = readScore(sleepScoreInput);
  // Missing figures drop out together with their separator: "7.5" and "82" give "睡眠时长 7.5h · 评分
  // 82", and without a score "睡眠时长 7.5h" stands alone.
  return [sleepDuration && `睡眠时长 ${sleepDuration}h`, score && `评分 ${score}`].filter(Boolean).join(" · ");
}

export const scoreOf = ({ publishType, sleepScoreInput }: PublishDraft): number | undefined =>
  publishType === "checkin" ? readScore(sleepScoreInput) : undefined;

/** The new post stands first, and a feed that is being read from before it is read again. */
function showPost(sent: FeedPost): void {
  const own = adaptRemotePost(sent, userProfile.get());
  // Taken before changeFeed, which sets load to "ready"; the last line needs to know what it was
  // until then.
  const { posts, subjectId, load, isRefreshing } = getFeed();
  // Posts without a remoteId can't be compared and stay. One with the same remoteId gives way, so
  // the post doesn't stand there twice.
  const others = posts.filter(({ remoteId }) => !remoteId || remoteId !== own.remoteId);
  // Two posts whose authors are both unknown must not count as the same person's.
  const isMine = (authorId?: string) => authorId !== undefined && authorId === own.authorId;
  changeFeed({
    posts: [own, ...others.map((post) => (isMine(post.authorId) ? { ...post, ownedByMe: true } : post))],
    load: "ready",
    subjectId: own.authorId ?? subjectId,
  });
  if (load === "loading" || isRefreshing) void loadFeed("refresh");
}

async function send(draft: PublishDraft, images: string[], tell: Tell, session: ApiUserSession): Promise<void> {
  const { id, publishType, publishMood, sleepDuration, nightDate } = draft;
  const content = {
    text: draft.publishText.trim(),
    mood: publishMood,
    sleepScore: scoreOf(draft),
    sleepDuration,
    nightDate,
    images,
    badge: badgeOf(draft),
  };
  // The draft's id goes along, so a second try at the same draft carries the same id as the first.
  const answer = await createFeedPost(SERVER_TYPES[publishType], content, session, id);
  // An earlier version of this draft may have reached the server already. Its post is then shown,
  // but the draft stays, because its later changes are not in that post.
  const earlier = earlierOf(answer);
  const post = answer.ok ? answer.data : earlier;
  if (!post) {
    return tell(isOffline(answer) ? "网络不可用，发布草稿已保留" : "发布失败，请稍后重试，草稿已保留");
  }
  if (answer.ok) {
    // Asked before endDraft, which puts another draft in the open place. If the user has begun
    // another one meanwhile, the publisher stays open for it.
    if (drafts.get().open.id === id) closePage("publisher");
    endDraft(id);
  }
  showPost(post);
  if (earlier) tell("改之前的那条已经发出去了，改过的留在草稿里");
  else if (nightDate) tell(formatPublishResonanceLine(userProfile.get().sleepType, nightDate));
  // These words come in the place of the line that tells of the photos.
  else if (images.length) tell("已发布到zu");
  await (nightDate ? markNightPublishedOnDiscover(nightDate) : recordSquadFeedContribution());
  changeFeed({ squadNews: getFeed().squadNews + 1 });
}

/** Publishes the draft as it stands at the press. Whatever comes of it, it stays until it is published. */
export async function publishPost(): Promise<void> {
  // This copy is what gets sent; typing during the upload doesn't change it.
  const draft = drafts.get().open;
  const text = draft.publishText.trim();
  // Photos alone are not enough, a post needs words. A second press during the run does nothing.
  if (!text || isRunning(`publish ${draft.id}`)) return;
  // The lowest score is 1, so a valid one is never taken for a missing one here.
  if (draft.publishType === "checkin" && !scoreOf(draft)) return showToast("请确认并填写 1–100 的睡眠评分");
  const reading = draft.publishType === "dream" ? "dream" : "words";
  // Ends the press before anything is marked as kept, uploaded or sent.
  if (holdsForHelp(text, reading)) return;
  await once(`publish ${draft.id}`, async (tell) => {
    // Comes before the first wait, so that a missing login or a failed upload finds the draft
    // already kept.
    changeKept(draft.id, { isKept: true });
    // Whoever logs in while the photos go up must not find another's words under his name.
    const session = await captureApiUserSession();
    if (!session) return tell("请先登录再发布，草稿已保留");
    // Not awaited: the upload starts without its answer.
    askSecondEar(text, reading);
    const images = await uploadPhotos(draft, tell, session);
    // A draft without photos gives an empty list, which is truthy and goes on. Undefined means
    // that uploadPhotos has already told the user why it stopped.
    if (images) await send(draft, images, tell, session);
  });
}
