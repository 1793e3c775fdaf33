/*
 * Chooses the order of the sections and their wording by the phase of Velmo's day. The phase is
 * looked up in a table of four fixed layouts, two phases to each of three of them, and whatever
 * the table doesn't name gets the evening one.
 */
import type { CircadianPhase } from "@/features/mind/velmo/persona/circadian";

type Section = "banner" | "profile" | "lastNight" | "squad" | "bottle" | "feed";

export interface DiscoverPhaseLayout {
  sectionOrder: readonly Section[];
  feedSubtitle: string;
  bottleTitle: string;
  bottleSubtitle: string;
  bannerTitle: string;
  bannerSubtitle: string;
}

/**
 * The sections are the same six in all four layouts, with the banner first and the feed last; only
 * the middle ones change places. Here last night comes before the squad and the bottle.
 */
const MORNING: DiscoverPhaseLayout = {
  sectionOrder: ["banner", "profile", "lastNight", "squad", "bottle", "feed"],
  feedSubtitle: "晨起看看眠友和关注的人",
  bottleTitle: "拾取梦境漂流瓶",
  bottleSubtitle: "看看星海里昨夜漂来的梦",
  bannerTitle: "晨起zu",
  bannerSubtitle: "昨夜的故事已备好，可以分享到zu",
};
const DAY: DiscoverPhaseLayout = {
  sectionOrder: ["banner", "profile", "squad", "bottle", "lastNight", "feed"],
  feedSubtitle: "午后轻轻刷一刷眠友圈的分享",
  bottleTitle: "梦境漂流瓶",
  bottleSubtitle: "写一段梦，或拾取陌生人的回声",
  bannerTitle: "Velmo在浅眠",
  bannerSubtitle: "不着急分享，先看看本周节奏和梦境玩法",
};
/**
 * The bottle moves up to stand right after the banner.
 */
const NIGHT: DiscoverPhaseLayout = {
  sectionOrder: ["banner", "bottle", "profile", "squad", "lastNight", "feed"],
  feedSubtitle: "深夜树洞 · 只看你的眠友和关注",
  bottleTitle: "深夜树洞 · 漂流瓶",
  bottleSubtitle: "睡不着？写梦投递，或拾一只瓶子陪你说说话",
  bannerTitle: "zu守夜",
  bannerSubtitle: "这个时段，漂流瓶和树洞比刷动态更合适",
};
const EVENING: DiscoverPhaseLayout = {
  sectionOrder: ["banner", "profile", "lastNight", "bottle", "squad", "feed"],
  feedSubtitle: "你、关注的人和本周眠友圈",
  bottleTitle: "梦境漂流瓶",
  bottleSubtitle: "睡前写梦 · AI 改诗 · 投递或拾取",
  bannerTitle: "入夜前的一小步",
  bannerSubtitle: "记录今天，或提前写好要分享昨夜故事",
};

/**
 * The keys are plain strings, so the compiler doesn't notice a misspelt or renamed phase: it would
 * quietly show the evening layout.
 */
const LAYOUTS: Partial<Record<string, DiscoverPhaseLayout>> = {
  dreaming: MORNING,
  rising: MORNING,
  off_duty: DAY,
  light_sleep: DAY,
  guarding: NIGHT,
  standing_watch: NIGHT,
};

/** What the tab says at this hour of Velmo's day, which is not the user's: she rises in the late afternoon. */
export const getDiscoverPhaseLayout = (phase: CircadianPhase): DiscoverPhaseLayout => LAYOUTS[phase] ?? EVENING;
