import type { UserContextSnapshot } from "@/features/mind/insights/userContext/types";
import type { SleepNight } from "@/features/nights/sleep/types";
import { ENOUGH_MINUTES } from "@/features/nights/sleepSafety/sleepSafety";
import { hasBreathSignal } from "@/features/nights/sleepWording/breathSignal";
import { formatStageMinutes } from "@/features/nights/sleepWording/format";
import { defaultProfile } from "@/features/user/profile/profileStore";

export interface NoticeCopy {
  title: string;
  body: string;
}

/** What of the user a notice may speak of. */
export type Told = {
  identity: Pick<UserContextSnapshot["identity"], "nickname">;
  sleep: {
    lastNight:
      | (Pick<NonNullable<UserContextSnapshot["sleep"]["lastNight"]>, "score" | "durationMinutes"> &
          Pick<SleepNight, "suspectedBreathEvents">)
      | null;
  };
  behaviors: {
    stress: Pick<UserContextSnapshot["behaviors"]["stress"], "streakNights">;
    caffeine: UserContextSnapshot["behaviors"]["caffeine"];
  };
  activeCommitments: Pick<UserContextSnapshot["activeCommitments"][number], "label">[];
};

const GOOD_SCORE = 80;
const POOR_SCORE = 65;
const STRESSED_NIGHTS = 2;

/** Who never gave himself a name isn't called by the one that the app made up. */
const callBy = (nickname: string, then: string) =>
  nickname && nickname !== defaultProfile.nickname ? `${nickname}，${then}` : then;

/** Words that are true on every morning and evening: these may come day after day, though the app is never opened. */
export const everyMorning = (nickname = ""): NoticeCopy => ({
  title: "早安 · 睡眠日记",
  body: callBy(nickname, "30 秒告诉Velmo昨晚睡得怎样"),
});
export const everyEvening = (nickname = ""): NoticeCopy => ({
  title: "睡前留一句",
  body: callBy(nickname, "和Velmo聊聊，或听段故事"),
});

type CopyKind = "morning_checkin" | "evening_companion" | "gap_recall";

function morningCopy({ identity, sleep, behaviors }: Told, nights: number): NoticeCopy {
  const { nickname } = identity;
  const title = nickname === defaultProfile.nickname ? "早安" : `早安，${nickname}`;
  const { score = 0, durationMinutes = 0, suspectedBreathEvents } = sleep.lastNight ?? {};
  const slept = formatStageMinutes(durationMinutes);
  if (nights === 0) return everyMorning(nickname);
  // Whoever stands beside the phone reads it, too: what it was is told inside.
  if (hasBreathSignal({ breathEvents: suspectedBreathEvents })) return { title, body: "昨夜的呼吸记录，想请你看一眼" };
  const isShort = durationMinutes < ENOUGH_MINUTES;
  if (score >= GOOD_SCORE && !isShort) {
    return { title, body: `昨夜睡得不错（${slept}）· 已归档 ${nights}/7 晚，继续写下一章` };
  }
  if (score > 0 && score < POOR_SCORE && isShort) {
    return { title, body: `昨夜偏短（${slept}）· 打卡后Velmo帮你看看原因` };
  }
  if (behaviors.stress.streakNights >= STRESSED_NIGHTS) {
    return { title, body: "近几晚压力信号偏多 · 今日打卡，Velmo帮你理一理" };
  }
  return { title, body: `已归档 ${nights}/7 晚 · 有空看看Velmo的分析` };
}

function eveningCopy({ identity, behaviors, activeCommitments: [commitment] }: Told): NoticeCopy {
  const lasting = everyEvening(identity.nickname);
  // The morning asks about the day before.
  if (behaviors.caffeine.reportedAfter14Recently) {
    return { ...lasting, body: "昨天有咖啡因记录 · 和Velmo聊聊，明早报告会记得" };
  }
  if (commitment) return { ...lasting, body: `「${commitment.label}」进行中 · 睡前和Velmo说说今天` };
  return lasting;
}

/** The words of a notice that comes once, on the day for which `told` holds. */
export function buildNotificationCopy(
  kind: CopyKind,
  told: Told,
  { chapterCount = 0, gapDays = 2 }: { chapterCount?: number; gapDays?: number } = {},
): NoticeCopy {
  if (kind === "morning_checkin") return morningCopy(told, chapterCount);
  if (kind === "evening_companion") return eveningCopy(told);
  return {
    title: "睡眠故事等你续写",
    body: `${gapDays} 天没打卡了 · ${callBy(told.identity.nickname, "回来补一格吧")}`,
  };
}
