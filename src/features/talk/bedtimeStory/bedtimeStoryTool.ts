/*
 * Offers the bedtime story in the talk and opens its player. `run` takes the newest stored episode
 * or has a new one made, opens the page with it and returns a text whose `next` state carries the
 * episode's id; `goOn` later turns that id back into a stored episode. Both ways check for a night
 * recording before they open the page. A second tool ends the story and shares `goesOnFromStory`
 * with the first.
 */
import { subscribeAlarms } from "@/core/quiet";
import { asText } from "@/core/read";
import { requestVoiceCloudConsent } from "@/features/sound/voice/voiceConsent";
import { endingTool } from "@/features/talk/creativeTools/ending";
import type { CreativeTool } from "@/features/talk/creativeTools/toolTypes";
import { openPage } from "@/ui/pages";
import { showToast } from "@/ui/Toast";
import { createBedtimeStoryEpisode } from "./episode";
import { isNightBeingRecorded, NO_STORY_MEANWHILE } from "./nightRecording";
import { getLastStoryEpisode, getStoryEpisodeById, loadBedtimeStory } from "./store";
import { ASKS_FOR_STORY, goesOnFromStory, tellStoryWish, wantsSameStory } from "./storyWords";
import type { BedtimeStoryEpisode } from "./types";

async function openAgain(episodeId: string): Promise<void> {
  // The lookup below reads the list in memory, so the list has to be loaded first. An id that is
  // empty or has dropped out of the stored list ends in the toast.
  await loadBedtimeStory();
  const episode = getStoryEpisodeById(episodeId);
  if (!episode) return showToast("这个故事找不到了");
  if (isNightBeingRecorded()) return showToast(NO_STORY_MEANWHILE);
  await requestVoiceCloudConsent("tts").catch(() => false);
  openPage("bedtimeStory", { episode });
}

/**
 * Keeps the id and not the episode, so a later press tells the story as it is stored by then.
 */
const nextFor = ({ id }: BedtimeStoryEpisode) => ({ label: "听她讲", state: { episodeId: id } });

export const bedtimeStoryTool: CreativeTool = {
  id: "bedtime_story",
  before: "meditation",
  name: "Velmo还没睡着",
  shortName: "还没睡着",
  desc: "今晚她又有一个办法。大概会失败。",
  labels: ["story"],
  triggers: ["睡前故事", "讲故事", "给我讲个故事", "听故事", "助眠故事", "Velmo还没睡着", "听她出丑", "陪Velmo"],
  plainly: ASKS_FOR_STORY,
  guides: [
    "🌙 我还没睡着。今晚又想到一个办法，大概还是会失败。",
    "这回的办法一定行，上回我也是这么说的。你躺好听就是了。",
  ],
  tier: "core",
  glyph: "BookOpen",
  async form() {
    // What she says beside the card names the story told before.
    const [view] = await Promise.all([import("./BedtimeStoryForm"), loadBedtimeStory()]);
    return view;
  },
  readRequest: (message) => ({ again: wantsSameStory(message) }),
  guideFor: (message, told) => tellStoryWish(message, getLastStoryEpisode()?.title, told),
  goesOn: goesOnFromStory,
  refusal: () => (isNightBeingRecorded() ? NO_STORY_MEANWHILE : null),
  async run({ again }) {
    // Checked here as well as in `refusal`, because a recording may have begun since that was
    // asked.
    if (isNightBeingRecorded()) return null;
    // The newest episode comes first. With nothing stored `told` is undefined, and the wish for
    // the same story falls through to a new one.
    const [told] = again === true ? (await loadBedtimeStory()).episodes : [];
    if (told) {
      openPage("bedtimeStory", { episode: told });
      return { text: `接着讲「${told.title}」。\n\n闭眼就行。`, next: nextFor(told) };
    }
    // Making an episode can take several seconds, in which the user may go on writing. Alarms are
    // watched just for that time, and `finally` ends the subscription even when the making fails.
    let isAlarmed = false;
    const endAlarms = subscribeAlarms(() => {
      isAlarmed = true;
    });
    const episode = await createBedtimeStoryEpisode().finally(endAlarms);
    // Nobody who spoke of danger meanwhile is told a funny story.
    if (!episode || isAlarmed) return null;
    openPage("bedtimeStory", { episode });
    return {
      text: `她准备好了。今晚的办法是「${episode.title}」。\n\n闭眼就行，她会自己出丑。`,
      next: nextFor(episode),
    };
  },
  // Returns at once while `openAgain` runs on, which tells by toast when the story is gone or the
  // night is being recorded.
  goOn({ episodeId }) {
    void openAgain(asText(episodeId) ?? "");
    return null;
  },
};

export const endStoryTool = endingTool({
  id: "story.end",
  page: "bedtimeStory",
  verbs: "讲|听|说|念",
  matter: "故事",
  said: "好，不讲了。",
  goesOn: goesOnFromStory,
});
