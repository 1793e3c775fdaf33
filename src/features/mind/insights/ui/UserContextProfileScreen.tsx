/*
 * Shows what is known of the user, grouped by source, with a switch on each fact and a way into
 * the questionnaire. A hook reads nights and persona, builds one view model from them and keeps it
 * with a loading flag; the screen picks spinner, invitation or content from these two. A switch
 * writes to storage first and then has everything read again, so the page shows what was stored
 * and not a local guess. Reading pauses while the questionnaire is open and starts anew when it
 * closes.
 */
import { type ReactNode, useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { setUserFactAiEligible } from "@/features/mind/memory/facts/factSwitch";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import { loadSleepPersona } from "@/features/user/profile/personaStore";
import type { UserProfile } from "@/features/user/profile/types";
import { alert } from "@/platform/alert";
import { AppText, Colors, H5SectionHeader, h5Styles, PageFrame, Pressable, Spacing, Typography, useLive } from "@/ui";
import { ChevronRight, Sparkles } from "@/ui/lineIcons";
import { openedPages, openPage, subscribePages } from "@/ui/pages";
import { buildUserProfileViewModel } from "../userContext/userContextService";
import type { UserProfileViewModel } from "../userContext/userProfileView";
import { formatRelativeTime } from "./relativeTime";
import { sourceGroupRows } from "./sourceGroupRows";

/**
 * The view's order is kept, so the first four are the ones shown.
 */
const MAX_ASSERTIONS = 4;

/**
 * `buildConsumptionSleepState` is called without arguments or waiting, so the nights must be
 * loaded before it. A rejection in here passes to the caller, which turns it into a null view.
 */
async function readView(profile: UserProfile): Promise<UserProfileViewModel> {
  await loadSleepNights();
  const sleepPersona = await loadSleepPersona();
  const { lastNight, recentNights } = buildConsumptionSleepState();
  return buildUserProfileViewModel({ profile, sleepPersona, lastNight, recentNights });
}

/**
 * Yields a plain boolean, so `useSyncExternalStore` rerenders only when the answer changes, not
 * for every page opened or closed.
 */
const isAnswering = () => openedPages().some(({ name, isOpen }) => name === "questionnaire" && isOpen);

/** The newest reading wins; `view` is null when it failed. */
function useProfileView(profile: UserProfile) {
  const [isLoading, setLoading] = useState(true);
  const [view, setView] = useState<UserProfileViewModel | null>(null);
  // Number of the latest reading; a ref, since changing it must not rerender.
  const newest = useRef(0);
  const isWaiting = useSyncExternalStore(subscribePages, isAnswering, isAnswering);

  async function load(current = profile) {
    const mine = ++newest.current;
    setLoading(true);
    const next = await readView(current).catch(() => null);
    // If reading 1 ends after reading 2 has begun, 1 is not 2 and its result is dropped. The
    // loading flag stays up too, until reading 2 ends.
    if (mine !== newest.current) return;
    setView(next);
    setLoading(false);
  }

  // `load` is a new function on each render; as an effect event it can be called from the effect
  // without being a dependency that restarts it.
  const start = useEffectEvent((current: UserProfile) => void load(current));
  // Runs on mount, for a new `profile` object, and when the questionnaire closes and `isWaiting`
  // falls back to false, which brings in fresh answers.
  useEffect(() => {
    if (!isWaiting) start(profile);
  }, [profile, isWaiting]);
  return { isLoading, view, reload: () => load() };
}

/** Leads to the answers, to correct them or to give them at last. */
const QuestionnaireCard = ({ children }: { children: ReactNode }) => (
  <Pressable
    role="button"
    onPress={() => openPage("questionnaire")}
    style={({ pressed }) => [styles.questionnaire, pressed && h5Styles.pressed]}
  >
    {children}
    <ChevronRight size={16} color={Colors.text.muted} strokeWidth={1.7} />
  </Pressable>
);

/**
 * The whole card is the button to the questionnaire, finished or not.
 */
function Summary({ view }: { view: UserProfileViewModel }) {
  const { nickname, mainConcern, personaCompleted, totalCount, lastUpdatedAt } = view;
  const age = useLive(() => formatRelativeTime(lastUpdatedAt));
  // Parts that do not apply are empty strings and are filtered out before joining, so no stray dot
  // remains: three records without a date read 问卷已完成 · 共 3 条可编辑记录.
  const facts = [
    `问卷${personaCompleted ? "已完成" : "未完成"}`,
    totalCount > 0 ? `共 ${totalCount} 条可编辑记录` : "",
    lastUpdatedAt ? `更新 ${age}` : "",
  ];
  return (
    <QuestionnaireCard>
      <View style={[h5Styles.hubTexts, styles.card]}>
        <AppText style={h5Styles.longLead}>{nickname}</AppText>
        {mainConcern ? <AppText style={styles.text}>{`主要困扰：${mainConcern}`}</AppText> : null}
        <AppText style={h5Styles.hubCaption}>{facts.filter(Boolean).join(" · ")}</AppText>
      </View>
    </QuestionnaireCard>
  );
}

/**
 * Without lines the heading goes as well. The text of a line is its key, so lines within one list
 * need to differ.
 */
function Lines({ title, caption, lines }: { title: string; caption?: string; lines: readonly string[] }) {
  if (!lines.length) return null;
  return (
    <View>
      <H5SectionHeader title={title} />
      {caption ? <AppText style={styles.caption}>{caption}</AppText> : null}
      <View style={styles.card}>
        {lines.map((line) => (
          <AppText key={line} style={styles.text}>{`· ${line}`}</AppText>
        ))}
      </View>
    </View>
  );
}

interface Props {
  /**
   * Compared by reference: passing a new object starts another reading.
   */
  profile: UserProfile;
  onBack: () => void;
}

/** What Velmo knows of the user, by where it came from; each item can be kept from the AI. */
export function UserContextProfileScreen({ profile, onBack }: Props) {
  const { isLoading, view, reload } = useProfileView(profile);

  // On failure it stops after the alert without reading again; the view is unchanged, so the
  // switch keeps its stored position.
  async function toggleAi(stableKey: string, enabled: boolean) {
    try {
      await setUserFactAiEligible(stableKey, enabled);
    } catch {
      return alert("设置未保存", "请稍后重试。");
    }
    // Counts and texts may depend on the switch too, so the whole view is rebuilt; the spinner
    // shows meanwhile.
    await reload();
  }

  function content() {
    if (isLoading) {
      return <ActivityIndicator aria-label="加载中" color={Colors.brand.primaryLight} style={styles.loading} />;
    }
    // A failed reading and an empty profile look the same: both give the invitation.
    const isEmpty = !view || !(view.sourceGroups.length || view.sleepSummaryLines.length || view.assertions.length);
    if (isEmpty) {
      return (
        <QuestionnaireCard>
          <Sparkles size={18} color={Colors.brand.primaryLight} />
          <AppText style={[styles.text, h5Styles.hubTexts]}>
            Velmo还在了解你。完成睡眠小问卷、晨间打卡，或和Velmo聊聊——这里会按来源展示，而不是一堆原始数据行。
          </AppText>
        </QuestionnaireCard>
      );
    }
    const assertions = view.assertions.slice(0, MAX_ASSERTIONS).map(({ text }) => text);
    return (
      <>
        <Summary view={view} />
        <Lines title="睡眠规律" caption="由近几晚睡眠与行为归纳，不是逐晚原始表" lines={view.sleepSummaryLines} />
        <Lines title="Velmo的判断" lines={assertions} />
      </>
    );
  }

  // Empty while loading, so old cards do not stand under the spinner and cannot be switched during
  // a reading.
  const groups = (!isLoading && view?.sourceGroups) || [];
  const rows = groups.map((group) => sourceGroupRows(group, toggleAi));
  return (
    <PageFrame eyebrow="Velmo与数据" title="Velmo对我的了解" onBack={onBack} rows={rows}>
      {content()}
    </PageFrame>
  );
}

const { body } = Typography.fontFamily;
const styles = StyleSheet.create({
  loading: { marginTop: 160 },
  card: { gap: Spacing.sm },
  questionnaire: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  text: { ...Typography.styles.body, fontFamily: body, color: Colors.text.primary },
  caption: { ...Typography.styles.secondary, fontFamily: body, marginBottom: Spacing.md, color: Colors.text.muted },
});
