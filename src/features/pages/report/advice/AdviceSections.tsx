/*
 * Draws the parts of an advice that lie below its headline: the steps, their verification, the
 * reasons and the sources. The exported sections load nothing and work from the advice detail they
 * are given. Steps and verification stand open in a titled card; reasons and sources share a
 * foldable one, which keeps its open state to itself and loses it on unmounting. Looks come from
 * the shared card styles, with a few local additions in `own`.
 */
import { type ReactNode, useState } from "react";
import { StyleSheet, View } from "react-native";
import { twoDigits } from "@/core/time";
import { isUrgent } from "@/features/mind/insights/advice/selection";
import type { AdviceDataAnchor, HomeAdviceDetail } from "@/features/mind/insights/advice/types";
import { logAdviceAnalytics } from "@/features/mind/insights/adviceAnalytics";
import { openOrTell } from "@/platform/openOrTell";
import { AppText, Colors, H5SectionHeader, Pressable, Spacing, TextLink, Typography } from "@/ui";
import { ChevronDown, ChevronUp } from "@/ui/lineIcons";
import { cardStyles as styles } from "../cards/cardStyles";

/**
 * Typed as a full record, so a new quality in AdviceDataAnchor fails to compile until it has a
 * label here.
 */
const QUALITIES: Record<AdviceDataAnchor["quality"], string> = {
  objective: "客观数据",
  subjective: "主观估算",
  calculated: "个人历史",
  insufficient: "数据不足",
};

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View>
      <H5SectionHeader title={title} />
      <View style={styles.card}>{children}</View>
    </View>
  );
}

/** Reasons and sources stay folded: tonight's step comes first. */
function Folded({ title, summary, children }: { title: string; summary: string; children: ReactNode }) {
  // Starts folded at each mount. The children aren't just hidden then: they are not rendered, and
  // the summary stands in their place.
  const [isOpen, setOpen] = useState(false);
  const Chevron = isOpen ? ChevronUp : ChevronDown;
  function toggle() {
    // Logs on the way open and not on folding, so opening, closing and opening again counts twice.
    // Reasons and sources both send this same event.
    if (!isOpen) logAdviceAnalytics({ name: "advice_evidence_open", origin: "detail" });
    setOpen(!isOpen);
  }
  return (
    <View style={styles.card}>
      <Pressable role="button" aria-label={title} aria-expanded={isOpen} onPress={toggle} style={styles.toggle}>
        <AppText style={[styles.title, { flex: 1 }]}>{title}</AppText>
        <Chevron size={18} color={Colors.brand.primaryLight} />
      </Pressable>
      {isOpen ? children : <AppText style={styles.note}>{summary}</AppText>}
    </View>
  );
}

/**
 * Numbers follow the order of the array, the first step being index 0 + 1 = 1, so the caller
 * decides the order. A step with a missing or zero duration shows its time of day alone, without
 * the separator.
 */
export function Steps({ steps }: Pick<HomeAdviceDetail, "steps">) {
  return (
    <Section title="怎么做">
      {steps.map(({ id, when, title, detail, durationMinutes }, index) => (
        <View key={id} style={own.step}>
          <AppText style={own.number}>{index + 1}</AppText>
          <View style={own.texts}>
            <AppText style={styles.note}>{durationMinutes ? `${when} · ${durationMinutes} 分钟` : when}</AppText>
            <AppText style={styles.text}>{title}</AppText>
            <AppText style={styles.quiet}>{detail}</AppText>
          </View>
        </View>
      ))}
    </Section>
  );
}

/**
 * Combines the general verification with the experiment design, where the advice has one. The
 * design's own success criteria take the place of the general target, and its single variable is
 * named instead of the generic sentence. `result` is passed in from outside because it belongs to
 * a trial, not to the advice; without it the box is left out.
 */
export function Verification({ detail, result }: { detail: HomeAdviceDetail; result?: string }) {
  const { verification, experimentDesign: design } = detail;
  // The labels double as React keys below, so they have to stay distinct.
  const rows = [
    ["观察指标", verification.metricLabel],
    ["当前基线", verification.baselineText],
    ["验证目标", design?.successCriteria ?? verification.target],
  ];
  // Urgent advice gets no line about changing one thing for a number of nights. The list of things
  // to hold constant depends on the design alone. With a design of 5 nights the line speaks of 5,
  // whatever the general window says.
  return (
    <Section title="接下来如何验证">
      {rows.map(([label, text]) => (
        <View key={label}>
          <AppText style={styles.note}>{label}</AppText>
          <AppText style={styles.text}>{text}</AppText>
        </View>
      ))}
      {isUrgent(detail) ? null : (
        <AppText style={styles.quiet}>
          {design
            ? `连续 ${design.windowNights} 晚只调整：${design.singleVariable}`
            : `连续 ${verification.windowNights} 晚只调整一个主要变量。`}
        </AppText>
      )}
      {design ? <AppText style={styles.quiet}>{`本周暂不动：${design.holdConstant.join("、")}`}</AppText> : null}
      {result ? (
        <View style={styles.box}>
          <AppText style={styles.text}>你的验证结果</AppText>
          <AppText style={styles.quiet}>{result}</AppText>
        </View>
      ) : null}
    </Section>
  );
}

/**
 * Null means there is no average and becomes a dash, whereas 0 is a real value and gives 0h00m.
 * For 425 minutes, 425 / 60 rounds down to 7 and the remainder is 5, which reads 7h05m.
 */
const hoursText = (minutes: number | null) =>
  minutes === null ? "—" : `${Math.floor(minutes / 60)}h${twoDigits(minutes % 60)}m`;

/**
 * Builds the folded summary and the open list from the same data anchors, so the two can't
 * disagree. The history windows are drawn for every advice; insight context, personal pattern,
 * exclusions and the alternate each appear when the detail brings them.
 */
export function Reasons({ detail }: { detail: HomeAdviceDetail }) {
  const { dataAnchors, windows, reasoning, insightContext, personalPattern } = detail;
  // Two anchors A = 1 and B = 2 would read "A 1 · B 2". With no anchors the summary is an empty
  // line.
  const summary = dataAnchors.map(({ label, value }) => `${label} ${value}`).join(" · ");
  // Comparison and source are filtered before joining, so a missing one leaves no stray separator.
  // Exclusions are tested by length, as an empty list would otherwise leave a heading with nothing
  // under it. Of the alternates just the first is shown, and the text of exclusions serves as
  // their key, so it should be unique within the list.
  return (
    <Folded title="为什么是这条建议" summary={summary}>
      {dataAnchors.map(({ id, label, value, quality, comparison, sourceLabel }) => (
        <View key={id} style={styles.divided}>
          <AppText style={styles.note}>{`${label} · ${QUALITIES[quality]}`}</AppText>
          <AppText style={own.value}>{value}</AppText>
          <AppText style={styles.note}>{[comparison, sourceLabel].filter(Boolean).join(" · ")}</AppText>
        </View>
      ))}
      <View style={styles.divided}>
        <AppText style={styles.text}>个人历史窗口</AppText>
        {windows.map(({ days, averageDurationMinutes, validNights }) => (
          <AppText key={days} style={styles.quiet}>
            {`${days} 天：平均 ${hoursText(averageDurationMinutes)} · ${validNights} 晚有效`}
          </AppText>
        ))}
      </View>
      {insightContext ? (
        <View style={styles.divided}>
          <AppText style={styles.text}>{insightContext.deltaTitle}</AppText>
          <AppText style={styles.quiet}>{insightContext.focusInsight}</AppText>
          {insightContext.vitalsGlance ? <AppText style={styles.note}>{insightContext.vitalsGlance}</AppText> : null}
        </View>
      ) : null}
      {personalPattern ? (
        <View style={styles.divided}>
          <AppText style={styles.note}>你的个人线索</AppText>
          <AppText style={styles.text}>{personalPattern.headline}</AppText>
          <AppText style={styles.quiet}>{personalPattern.detail}</AppText>
          <AppText style={styles.note}>这是相关线索，不代表因果关系。</AppText>
        </View>
      ) : null}
      {reasoning?.exclusions.length ? (
        <View style={styles.divided}>
          <AppText style={styles.text}>先不必纠结</AppText>
          {reasoning.exclusions.map((text) => (
            <AppText key={text} style={styles.quiet}>{`• ${text}`}</AppText>
          ))}
        </View>
      ) : null}
      {reasoning?.alternates[0] ? (
        <View style={styles.divided}>
          <AppText style={styles.text}>备选杠杆</AppText>
          <AppText style={styles.quiet}>{reasoning.alternates[0].because}</AppText>
          <AppText style={styles.note}>完成这轮回顾后，可再选择其他适用做法。</AppText>
        </View>
      ) : null}
    </Folded>
  );
}

/**
 * The summary counts the evidence entries, so the number follows the list. Each source is shown
 * with its population and its own limitation, and the limitations of the advice as a whole close
 * the section. Links go through openOrTell, whose promise is deliberately not awaited.
 */
export function Sources({ evidence, limitations }: Pick<HomeAdviceDetail, "evidence" | "limitations">) {
  return (
    <Folded title="科学依据与适用边界" summary={`${evidence.length} 条审核来源 · 包含证据强度、适用人群和局限`}>
      {evidence.map(({ id, title, organization, year, population, takeaway, limitation, url }) => (
        <View key={id} style={styles.divided}>
          <AppText style={styles.text}>{title}</AppText>
          <AppText style={styles.note}>{`${organization} · ${year}`}</AppText>
          <AppText style={styles.note}>{`适用人群 · ${population}`}</AppText>
          <AppText style={styles.quiet}>{takeaway}</AppText>
          <AppText style={styles.quiet}>{limitation}</AppText>
          <TextLink label="查看公开来源" onPress={() => void openOrTell(url)} />
        </View>
      ))}
      <View style={styles.divided}>
        {limitations.map((text) => (
          <AppText key={text} style={styles.quiet}>{`• ${text}`}</AppText>
        ))}
      </View>
    </Folded>
  );
}

/**
 * The minimum width gives one-digit and two-digit step numbers the same column, so the texts
 * beside them line up. The texts take the remaining width and wrap inside it.
 */
const own = StyleSheet.create({
  step: { flexDirection: "row", gap: Spacing.md },
  number: { ...Typography.styles.metric, minWidth: 20, color: Colors.brand.primaryLight },
  texts: { flex: 1, gap: 2 },
  value: { ...Typography.styles.metric, color: Colors.text.primary },
});
