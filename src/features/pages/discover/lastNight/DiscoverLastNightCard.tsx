/*
 * Shows the last known night as a card that can be published or sent to WeChat, or a way to record
 * sleep when no night is known. The sleep data and the date of last night go through
 * buildLastNightSummary, and the record it answers decides between the two views. The figures are
 * worked out once and serve both the visible card and the picture for WeChat, so the two agree.
 * The picture is mounted off the screen and captured when the share sheet asks for it.
 */
import { type ComponentRef, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { useSleepConsumption } from "@/features/nights/sleep/useSleepConsumption";
import { nightName } from "@/features/nights/sleepWording/nightName";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import { buildLastNightSummary } from "@/features/nights/sleepWording/sleepSummary";
import { getWeatherMeta } from "@/features/nights/sleepWording/sleepWeather";
import { publishedNights } from "@/features/play/social/nights/publishedNights";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { userProfile } from "@/features/user/profile/profileStore";
import { captureViewToImageFile } from "@/platform/viewCapture";
import { isWeChatSupported } from "@/platform/weChat";
import { AppText, Button, Colors, H5Lead, H5VisualCard, h5Styles, Spacing, TextLink, useLive } from "@/ui";
import { drawingOf } from "@/ui/DrawnEmoji";
import { Check, CloudMoon } from "@/ui/lineIcons";
import { WeChatShareSheet } from "@/ui/WeChatShareSheet";
import { type LastNightStory, LastNightStoryShareCard } from "./LastNightStoryShareCard";
import { formatPublishResonanceLine } from "./resonance";

/** The story as a picture, drawn out of sight until somebody sends it. */
function ShareToWeChat(story: LastNightStory) {
  const [isOpen, setOpen] = useState(false);
  // Points at the card to be captured. The card is mounted together with the link and not with the
  // sheet, so it is laid out before prepareImage needs it. It is moved off the left edge instead
  // of being left out, since a view that isn't mounted can't be captured.
  const card = useRef<ComponentRef<typeof View>>(null);
  return (
    <>
      <TextLink label="分享到微信" onPress={() => setOpen(true)} />
      <View pointerEvents="none" aria-hidden style={styles.unseen}>
        <LastNightStoryShareCard ref={card} {...story} />
      </View>
      <WeChatShareSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        title="分享昨夜故事"
        prepareImage={() => captureViewToImageFile(card, "velmo_last_night")}
      />
    </>
  );
}

const NO_STORY = "昨夜故事还没写下";

/**
 * `onShare` is also what a press calls when the night is already shared; only the wording of the
 * card differs then.
 */
interface Props {
  isActive: boolean;
  /** Begins to publish the night. */
  onShare: () => void;
  onOpenSleepEntry: () => void;
}

/** The last known night as a small story, of what was measured alone. */
export function DiscoverLastNightCard({ isActive, onShare, onOpenSleepEntry }: Props) {
  const last = useLive(() => getLastNightDate());
  const sleep = useSleepConsumption(isActive);
  const { sleepType, nickname } = useStored(userProfile);
  const shared = useStored(publishedNights);
  // Whoever follows the plan isn't measured by a score.
  const isScoreHidden = useLive(() => planBlocksNow("sleepScorePrimary"));
  const { record, publicLine } = buildLastNightSummary(sleep, last);
  // This return has to stay below all the hooks, since React needs the same hooks in the same
  // order at each render, with or without a record.
  if (!record) {
    return (
      <View style={styles.empty}>
        <H5Lead>{NO_STORY}</H5Lead>
        <AppText style={h5Styles.hubCaption}>
          开启睡眠监测、连接戒指，或手动录入后，Velmo会帮你生成可分享的昨夜卡片。
        </AppText>
        <Button
          label="去记录睡眠"
          variant="secondary"
          size="sm"
          onPress={onOpenSleepEntry}
          style={[styles.way, h5Styles.quietButton]}
        />
      </View>
    );
  }
  // The record holds numbers even for what wasn't measured, so each figure has to be asked for in
  // `has` before it is shown.
  const { metricAvailability: has, nightDate, date } = record;
  const weather = getWeatherMeta(record, last);
  const name = nightName(nightDate, last);
  // The record may be of an older night than the last one, and then the title names that night
  // instead of 昨夜.
  const story = nightDate === last ? "昨夜故事" : `${name}的故事`;
  const isShared = shared.some((night) => night.nightDate === nightDate);
  // Left undefined when the plan hides it, which keeps the score out of the picture for WeChat
  // too.
  const score = has.score && !isScoreHidden ? record.score : undefined;
  const duration = has.duration ? formatSleepDuration(record.duration) : undefined;
  // A ratio of 0.234 becomes 23.
  const deepPct = has.deepRatio ? Math.round(record.deepRatio * 100) : undefined;
  // Tested against undefined, so a measured 0 still gets its text. A score of 82, 7h30m and no
  // deep sleep give "睡眠 82 分 · 7h30m"; with all three missing the joined text is empty and the
  // caption falls back to its sentence.
  const figures = [score !== undefined && `睡眠 ${score} 分`, duration, deepPct !== undefined && `深睡 ${deepPct}%`];
  return (
    <View style={styles.stack}>
      <H5VisualCard
        Icon={drawingOf(weather.emoji) ?? CloudMoon}
        kicker="晨起相位"
        title={`把${name}写进zu`}
        caption={figures.filter(Boolean).join(" · ") || "这一晚没有数字，只有感觉"}
        action={isShared ? `${story}已分享` : `生成${story}`}
        onPress={onShare}
      />
      {isShared ? (
        <View style={styles.shared}>
          <Check size={14} color={Colors.semantic.success} />
          <View style={h5Styles.hubTexts}>
            <AppText style={h5Styles.eyebrow}>{`${story}已分享到zu`}</AppText>
            <AppText style={h5Styles.eyebrow}>{formatPublishResonanceLine(sleepType, nightDate)}</AppText>
          </View>
        </View>
      ) : null}
      {isWeChatSupported() ? (
        <ShareToWeChat
          title={story}
          weatherEmoji={weather.emoji}
          headline={weather.headline}
          subline={publicLine || weather.subtext}
          {...{ score, duration, deepPct, sleepType, nickname, date }}
        />
      ) : null}
    </View>
  );
}

/**
 * `unseen` is taken out of the flow by its absolute position, so the hidden picture takes no room
 * and adds no gap to the stack.
 */
const styles = StyleSheet.create({
  stack: { gap: Spacing.sm },
  empty: { gap: Spacing.sm },
  way: { alignSelf: "flex-start", marginTop: Spacing.xs },
  shared: { flexDirection: "row", gap: 6, paddingHorizontal: Spacing.xs },
  unseen: { position: "absolute", left: -10_000, top: 0 },
});
