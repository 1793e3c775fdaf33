import { subscribeAlarms } from "@/core/quiet";
import { asText } from "@/core/read";
import { toSimplified } from "@/core/simplified";
import { requestVoiceCloudConsent } from "@/features/sound/voice/voiceConsent";
import { whole } from "@/features/talk/agent/requests/phrases";
import type { CreativeTool } from "@/features/talk/creativeTools/toolTypes";
import { openPage } from "@/ui/pages";
import { showToast } from "@/ui/Toast";
import { createBedtimeStoryEpisode } from "./episode";
import { isNightBeingRecorded, NO_STORY_MEANWHILE } from "./nightRecording";
import { getStoryEpisodeById, loadBedtimeStory } from "./store";

/** A story that somebody else has written, or that goes on from a night before. */
const OTHER_STORY =
  /三国|水浒|西游|红楼|聊斋|杨家将|武侠|童话|格林|安徒生|神话|传说|历史|皇帝|鬼|科幻|侦探|爱情|小[兔猫狗狐熊猪]|狐狸|公主|王子|奥特曼|上[次回]|昨[天晚]|接着|后来|继续/;

async function openAgain(episodeId: string): Promise<void> {
  await loadBedtimeStory();
  const episode = getStoryEpisodeById(episodeId);
  if (!episode) return showToast("这个故事找不到了");
  if (isNightBeingRecorded()) return showToast(NO_STORY_MEANWHILE);
  await requestVoiceCloudConsent("tts").catch(() => false);
  openPage("bedtimeStory", { episode });
}

export const bedtimeStoryTool: CreativeTool = {
  id: "bedtime_story",
  before: "meditation",
  name: "Velmo还没睡着",
  shortName: "还没睡着",
  desc: "今晚她又有一个办法。大概会失败。",
  labels: ["story"],
  triggers: ["睡前故事", "讲故事", "给我讲个故事", "听故事", "助眠故事", "Velmo还没睡着", "听她出丑", "陪Velmo"],
  plainly: whole(
    "(?:[讲听](?:一?[个段])?)?(?:睡前|助眠)故事|(?:讲(?:一?[个段]|点)?|听(?:一?[个段]|点)?)故事(?:(?:哄|陪)我睡觉?)?",
  ),
  guides: [
    "🌙 Velmo还没睡着。今晚她又想到一个办法，大概还是会失败。",
    "她说这次一定行，上次她也是这么说的。你躺好听就是了。",
  ],
  tier: "core",
  glyph: "BookOpen",
  form: () => import("./BedtimeStoryForm"),
  guideFor: (message) =>
    OTHER_STORY.test(toSimplified(message)) ? "别的故事我不会，只会讲自己睡不着的那些事。你躺好听就是了。" : null,
  refusal: () => (isNightBeingRecorded() ? NO_STORY_MEANWHILE : null),
  async run() {
    if (isNightBeingRecorded()) return null;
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
      next: { label: "听她讲", state: { episodeId: episode.id } },
    };
  },
  goOn({ episodeId }) {
    void openAgain(asText(episodeId) ?? "");
    return null;
  },
};
