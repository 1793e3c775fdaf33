/*
 * Turns requests to open something on the discover tab into drafts and opened pages. An intent is
 * read flag by flag, and a request to publish first fills a draft and then opens the publisher.
 * Sharing last night takes the same path, with an intent built from the user's profile.
 */
import type { DiscoverIntent } from "@/features/talk/intents";
import { buildLastNightStoryIntent } from "@/features/talk/intents/shareDrafts";
import { userProfile } from "@/features/user/profile/profileStore";
import { openPage } from "@/ui/pages";
import { showToast } from "@/ui/Toast";
import { startDraft } from "./feed/publish/drafts";
import { MOST_PHOTOS } from "./feed/publish/options";

/** Opens the publisher: what was kept or interrupted is there again. */
export const openBlankPublisher = (): void => openPage("publisher");

/** Each opening starts afresh, also at the same action. */
export const openBottleSheet = (startAction: "write" | "pick"): void => openPage("dreamBottle", { startAction });

function openPublisher(intent: DiscoverIntent): void {
  // The draft has to be started before the page opens, because the publisher writes the draft that
  // is open. Photos beyond MOST_PHOTOS are dropped from the end.
  startDraft({
    publishType: intent.publishType ?? "mood",
    publishText: intent.draftText ?? "",
    selectedPhotos: (intent.draftImages ?? []).slice(0, MOST_PHOTOS).map((uri) => ({ uri })),
    sleepDuration: intent.sleepDurationPrefill ?? "",
    sleepScoreInput: intent.sleepScorePrefill ?? "",
    ...(intent.nightDate && { nightDate: intent.nightDate }),
  });
  openPage("publisher");
}

/** One request may ask for several things. */
export function applyDiscoverIntent(intent: DiscoverIntent): void {
  // Separate tests, not a chain of else, so the pages open one after another, with the publisher
  // last.
  if (intent.openBottleEcho) openPage("bottleEchoes");
  if (intent.openSquad) openPage("sleepSquad");
  if (intent.openBottle) openBottleSheet("write");
  if (intent.openPublish) openPublisher(intent);
}

export function shareLastNightStory(): void {
  // The profile is read at the moment of the call; without a story nothing opens and a toast says
  // why.
  const story = buildLastNightStoryIntent(userProfile.get());
  if (story) applyDiscoverIntent(story);
  else showToast("还没有睡眠记录，昨夜的故事先欠着");
}
