/*
 * Drafts the post that a user can publish at the end of a season and returns it as an intent that
 * opens the publishing form. The text is built from the weekly portrait where there is one, and is
 * a plain sentence otherwise.
 */
import { cutText } from "@/core/cutText";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { buildWeeklyPortrait } from "@/features/pages/report/portrait/weeklyPortrait";
import { resolveSeasonEpisode, seasonShortLabel } from "@/features/play/nightSchool/lessons/curriculum";
import { getChapterProgress } from "@/features/play/nightSchool/store/state";
import type { DiscoverIntent } from "@/features/talk/intents";
import type { SleepPersona } from "@/features/user/profile/types";

const LONGEST_SHARE = 80;

interface Graduate {
  persona: SleepPersona | null;
  recentRecords: readonly SleepRecord[];
}

/** A post about the end of a season. */
export function buildNightSchoolGraduationIntent({ persona, recentRecords }: Graduate): DiscoverIntent {
  const portrait = buildWeeklyPortrait(recentRecords, persona);
  // An empty nickname falls back as well, not only a missing one.
  const name = persona?.nickname || "我";
  const label = seasonShortLabel(resolveSeasonEpisode(getChapterProgress(recentRecords)).season);
  // Only the portrait's text is cut to the limit; the name and the season's label come on top of
  // it.
  const draftText = portrait
    ? `${name} 在Velmo夜校${label}结业啦 🎓\n${cutText(portrait.shareText, LONGEST_SHARE)}`
    : `${name} 走完Velmo夜校${label}，睡眠故事又记下一章～`;
  return { openPublish: true, publishType: "tip", draftText };
}
