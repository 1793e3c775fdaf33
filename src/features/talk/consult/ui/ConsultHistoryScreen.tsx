/*
 * Shows the saved summaries in one modal, either as a list or one of them in full. Which of the
 * two is drawn follows from openId: an id found among the summaries gives the detail, anything
 * else the list. Each opening starts from the sessionId in the props, so a caller can lead
 * straight to one summary. Going back leads from the detail to the list, and from the list out of
 * the modal.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import {
  AppModal,
  AppText,
  Button,
  Colors,
  EmptyState,
  H5Surface,
  h5Styles,
  PageFrame,
  type PageProps,
  Pressable,
  Spacing,
  Typography,
} from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";
import { type ConsultSummary, useConsultHistory } from "../summaryStore";
import { ConsultSummaryDetail } from "./ConsultSummaryDetail";
import { formatClosingTime } from "./closingTime";
import { consultStyles } from "./consultStyles";

/**
 * Only the first step for tonight is previewed; with an empty list that line is left out.
 */
function SummaryCard({ summary, onPress }: { summary: ConsultSummary; onPress: () => void }) {
  const { topicLabel, closedAt, heardSummary, planTonight } = summary;
  return (
    <Pressable role="button" onPress={onPress} style={({ pressed }) => pressed && consultStyles.pressed}>
      <H5Surface style={styles.card}>
        <View style={styles.cardHeading}>
          <AppText style={styles.topic}>{topicLabel}</AppText>
          <AppText style={consultStyles.caption}>{formatClosingTime(closedAt)}</AppText>
        </View>
        <AppText style={consultStyles.muted} numberOfLines={2}>
          {heardSummary}
        </AppText>
        {planTonight[0] ? (
          <AppText style={consultStyles.item} numberOfLines={1}>
            今晚：{planTonight[0]}
          </AppText>
        ) : null}
        <View style={styles.more}>
          <AppText style={styles.moreText}>查看详情</AppText>
          <ChevronRight size={14} color={Colors.brand.primaryLight} />
        </View>
      </H5Surface>
    </Pressable>
  );
}

/** The summaries of finished consultations, over the whole screen. */
export function ConsultHistoryScreen(props: PageProps<"consultHistory"> & { onStartConsult: () => void }) {
  const { visible, onClose, sessionId, onStartConsult } = props;
  const { summaries } = useConsultHistory();
  const [openId, setOpenId] = useState<string>();
  const [wasVisible, setWasVisible] = useState(false);
  // Setting state while rendering makes React render again before it draws, so the old page never
  // flashes up. wasVisible changes along with visible, which ends the loop, and it starts as false
  // so that a screen mounted visible counts as opened. On closing, openId stays, so the detail
  // does not turn into the list while it slides away.
  if (visible !== wasVisible) {
    setWasVisible(visible);
    // An opening without a sessionId also clears the id left from last time, and so starts at the
    // list.
    if (visible) setOpenId(sessionId);
  }
  // An id without a summary gives undefined and so the list. If the summary turns up later, the
  // detail takes over.
  const open = summaries.find(({ sessionId }) => sessionId === openId);
  // Shared by the page's back control and the modal's close request, such as the Android back
  // button, so both take the same single step.
  const goBack = open ? () => setOpenId(undefined) : onClose;
  // Asks to close this screen first, then lets the caller start the consultation.
  function start() {
    onClose();
    onStartConsult();
  }
  const header = open
    ? { title: open.topicLabel, eyebrow: "CONSULT SUMMARY" }
    : { title: "咨询历史", eyebrow: "CONSULT HISTORY", close: true };
  // The key changes between the list and each summary, so React mounts a new frame and no state
  // inside it carries over from the page before.
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={goBack} aria-label="咨询历史">
      <PageFrame key={open?.sessionId} {...header} onBack={goBack}>
        {open ? (
          <View style={styles.list}>
            <AppText style={consultStyles.muted}>{formatClosingTime(open.closedAt)}</AppText>
            <ConsultSummaryDetail summary={open} />
          </View>
        ) : (
          <View style={styles.list}>
            <AppText style={consultStyles.muted}>专业模式结束后的小结会保存在这里，方便你回顾归纳与建议。</AppText>
            {summaries.map((summary) => (
              <SummaryCard key={summary.sessionId} summary={summary} onPress={() => setOpenId(summary.sessionId)} />
            ))}
            {summaries.length ? null : (
              <EmptyState
                icon="moon"
                title="还没有咨询记录"
                subtitle="切换到「专业」风格，和Velmo聊聊睡眠或身心困扰"
                actionLabel="开始专业咨询"
                onAction={start}
              />
            )}
            {summaries.length ? <Button label="开始新的专业咨询" onPress={start} fullWidth /> : null}
          </View>
        )}
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  list: { gap: Spacing.md },
  card: { gap: Spacing.sm },
  cardHeading: { flexDirection: "row", flexWrap: "wrap", alignItems: "baseline", gap: Spacing.sm },
  topic: { ...h5Styles.cardTitle, flexGrow: 1, flexShrink: 1 },
  more: { flexDirection: "row", alignItems: "center", justifyContent: "flex-end", gap: 2 },
  moreText: { ...Typography.styles.secondaryAction, color: Colors.brand.primaryLight },
});
