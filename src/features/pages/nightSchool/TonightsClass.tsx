/*
 * Shows tonight's class full screen and joins the evening's parts: the feed hook plays the
 * episode, the class feed draws it, and useFinish saves its end. Results come up through the
 * feed's callbacks; lights out darkens the screen and keeps the result, while finishing goes
 * through finish. The parent owns both closing and the wish for the monitor, so this component
 * only reports them. Whether the classmate came is asked once and is passed down with the rest.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import type { HomeInsightAction } from "@/features/mind/insights/pipeline/dailyBundle";
import type { NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import { episodeDisplayLabel, nightSchoolState } from "@/features/play/nightSchool/store/state";
import { mayGoToBed } from "@/features/play/ritual/flow/cues";
import { wayOf } from "@/features/talk/intents/wayOf";
import { subscribeAppState } from "@/platform/appState";
import { useLive } from "@/ui";
import { classmateAttendedTodayAsync } from "./completion";
import { EveningHeader } from "./EveningHeader";
import { useNightSchoolFeed } from "./player/useNightSchoolFeed";
import { NightSchoolClassFeed } from "./stage/ClassFeed";
import type { Evening } from "./useEvening";
import { useFinish } from "./useFinish";

interface Props {
  evening: Evening;
  /** The user has asked for the night's monitor, which opens when the class is left. */
  wantsMonitor: boolean;
  onWantMonitor: () => void;
  onClose: () => void;
}

/**
 * A night lab is named first, whatever the episode's source; only without one does the source
 * choose between the two other hints.
 */
function hintOf({ nightLab, source }: NightSchoolEpisode): string {
  if (nightLab) return "智能睡眠实验 · 今晚种变量，明早开奖";
  return source === "llm" ? "今晚节目 · Velmo根据你的睡眠数据润色" : "Velmo班聊天课堂 · 约 5–8 分钟";
}

/** Whether the classmate came tonight. */
function useClassmateHere({ episode, userSeed }: Evening): boolean {
  // Until the answer comes, the classmate counts as absent.
  const [isHere, setHere] = useState(false);
  // Reads the current episode and seed without making them dependencies, so the question goes out
  // when the class mounts and not at each new render of the evening.
  const ask = useEffectEvent(() =>
    classmateAttendedTodayAsync(nightSchoolState.get(), episode.episodeIndex, false, userSeed),
  );
  useEffect(() => {
    let isOpen = true;
    // The answer may arrive after the class has been left; isOpen is false by then and the answer
    // is dropped.
    void ask().then((here) => isOpen && setHere(here));
    return () => {
      isOpen = false;
    };
  }, []);
  return isHere;
}

/** Whether homework leads to a tab. Tabs lie beneath the class: it closes, and waits at its homework. */
const isTab = ({ kind }: HomeInsightAction) => kind === "companion" || kind === "report";

export function TonightsClass({ evening, wantsMonitor, onWantMonitor, onClose }: Props) {
  const { key, episode, input, chapter } = evening;
  const { avatar, avatarUri } = input.profile;
  const { classmate, cohortOnlineTonight } = useStored(nightSchoolState);
  // Nothing sets this back to false: once dark, the class stays dark until it unmounts.
  const [isDark, setDark] = useState(false);
  const mayGo = useLive(mayGoToBed);
  const isHere = useClassmateHere(evening);

  const { keep, finish, completing, showGain, floater } = useFinish(evening, onClose, isDark);
  const feed = useNightSchoolFeed({
    episode,
    playbackKey: key,
    // The script's name for a classmate whom nobody knows yet.
    classmateAlias: classmate.alias || "同班同学",
    classmateAvatar: classmate.avatar || "🌙",
    enabled: true,
    onEnergyGain: showGain,
  });

  function runAction(action: HomeInsightAction) {
    // The class stays open here. When the parent answers with wantsMonitor, endsInDark turns
    // false, whatever mayGo says.
    if (action.kind === "sleep_monitor") return onWantMonitor();
    // Closing comes before the way is taken: a "report" closes the class and then goes there,
    // while other kinds go without closing. An action without a way does nothing more.
    if (isTab(action)) onClose();
    wayOf(action)?.();
  }

  /** Whoever puts the phone down in the dark won't find the class there in the morning. */
  const close = useEffectEvent(onClose);
  // Listens only while dark, so leaving the app during a lit class doesn't close it. As an effect
  // event, close calls the latest onClose without a new subscription.
  useEffect(() => (isDark ? subscribeAppState((isActive) => isActive || close()) : undefined), [isDark]);

  return (
    <View style={[styles.class, isDark && styles.dark]}>
      {isDark ? null : (
        <EveningHeader
          host="主持人 · Velmo"
          title={`Velmo夜校 · ${episodeDisplayLabel(episode.episodeIndex, episode.season)}`}
          hint={hintOf(episode)}
          onClose={onClose}
        />
      )}
      <NightSchoolClassFeed
        feed={feed}
        episode={episode}
        classmateName={classmate.alias}
        classmateAvatar={classmate.avatar}
        classmateHere={isHere}
        cohortOnline={cohortOnlineTonight}
        youAvatar={avatar}
        youAvatarUri={avatarUri}
        chapter={chapter}
        completing={completing}
        endsInDark={mayGo && !wantsMonitor}
        isDark={isDark}
        onRunAction={runAction}
        onLightsOut={(result) => {
          // The dark doesn't wait for the saving, and a failure to save is swallowed, so the
          // screen stays dark either way.
          setDark(true);
          void keep(result).catch(() => undefined);
        }}
        onFinishEpisode={(result) => void finish(result)}
        onLeave={onClose}
      />
      {floater}
    </View>
  );
}

const styles = StyleSheet.create({ class: { flex: 1 }, dark: { backgroundColor: "#000000" } });
