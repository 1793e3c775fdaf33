/*
 * Lays out one reply as a column of sections, each drawn only when the payload has something for
 * it. A safety card takes the place of everything else. Otherwise the order runs from what was
 * heard, over analysis and plan, to the evidence, the question and the chips. Taps leave through
 * callbacks: without onSelectOption the question is plain text, and without onSendChip there are
 * no chips.
 */
import type { ComponentRef, Ref } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { isVisibleNightSchoolChip } from "@/core/nightSchoolEntry";
import { AppText, Colors, LiveText, openPage, Pressable, Radius, Spacing, Typography } from "@/ui";
import { CONSULT_DISCLAIMER_TEXT } from "../consultCopy";
import type { ConsultSlot } from "../consultTypes";
import type { ConsultSafetyCard, ConsultSummaryPreview, ConsultTurnPayload } from "../payload/payloadTypes";
import { hasRenderableAnalysis, hasRenderablePlan, openingWords } from "../renderable";
import { CareAdvice, Mechanisms, PlanSteps } from "./ConsultAdvice";
import { ConsultDataEvidenceCard } from "./ConsultDataEvidenceCard";
import { ConsultSummaryFooter } from "./ConsultSummaryFooter";
import { consultStyles } from "./consultStyles";
import type { SelectOption } from "./openQuestion";

interface Props {
  payload: ConsultTurnPayload;
  /** Chips in place of the payload's own. */
  followUpChips?: string[];
  /**
   * Adds the footer, whose tap opens the history at this summary's sessionId.
   */
  summaryPreview?: ConsultSummaryPreview;
  /** Only for the question that the case waits on: the options of older ones are history. */
  onSelectOption?: SelectOption;
  /**
   * Lands on the view that holds the prompt and its options, below the small label.
   */
  questionRef?: Ref<ComponentRef<typeof View>>;
  /**
   * Without it the chips are left out, as a tap would lead nowhere.
   */
  onSendChip?: (text: string) => void;
}

/**
 * The bullets go to LiveText joined as one string and are drawn again as separate lines. Each
 * bullet is its own key, so they have to differ within a card. Later styles win: the gap of block
 * replaces that of box, and safety replaces its background.
 */
const SafetyBox = ({ title, bullets, hotlineHint }: ConsultSafetyCard) => (
  <View style={[consultStyles.box, styles.block, styles.safety]}>
    <LiveText urgent more={bullets.join("")} style={styles.safetyTitle}>
      {title}
    </LiveText>
    {bullets.map((bullet) => (
      <AppText key={bullet} style={consultStyles.text}>
        {bullet}
      </AppText>
    ))}
    {hotlineHint ? <AppText style={consultStyles.muted}>{hotlineHint}</AppText> : null}
  </View>
);

/**
 * The slots stay in one row that scrolls sideways, so many facts don't push the rest of the reply
 * down. Their keys have to differ within a reply.
 */
const Facts = ({ slots }: { slots: readonly ConsultSlot[] }) => (
  <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.scrolled}>
    {slots.map(({ key, label, value }) => (
      <View key={key} style={styles.fact}>
        <AppText style={consultStyles.caption}>{label}</AppText>
        <AppText style={styles.factValue}>{value}</AppText>
      </View>
    ))}
  </ScrollView>
);

function Question({ payload, onSelectOption, questionRef }: Pick<Props, "payload" | "onSelectOption" | "questionRef">) {
  const { question, sessionId } = payload;
  if (!question) return null;
  // Options need both a handler and the sessionId that goes with the answer. If either is missing
  // the list is empty, which also drops the box, the larger prompt and the buttons, while the
  // prompt itself stays.
  const options = onSelectOption && sessionId ? (question.options ?? []) : [];
  // Buttons exist only when handler and sessionId are both set, so the fallbacks in onPress are
  // there for the type checker and never take effect.
  return (
    <View style={options.length ? [consultStyles.box, styles.question] : consultStyles.part}>
      <AppText style={consultStyles.label}>想确认</AppText>
      <View ref={questionRef} style={styles.asked}>
        <AppText style={options.length ? consultStyles.lead : consultStyles.text}>{question.prompt}</AppText>
        {options.length ? (
          <View style={styles.options}>
            {options.map(({ id, label }) => (
              <Pressable
                key={`${id}${label}`}
                role="button"
                onPress={() => onSelectOption?.(question.slotKey, id, label, question.id, sessionId ?? "")}
                style={({ pressed }) => [styles.option, pressed && consultStyles.pressed]}
              >
                <AppText style={styles.optionLabel}>{label}</AppText>
              </Pressable>
            ))}
          </View>
        ) : null}
      </View>
    </View>
  );
}

function Analysis({ payload }: { payload: ConsultTurnPayload }) {
  const { analysis } = payload;
  // Being present is not enough: an analysis with a blank summary and no mechanisms draws nothing,
  // not even its heading.
  if (!analysis || !hasRenderableAnalysis(payload)) return null;
  return (
    <View style={styles.analysis}>
      <AppText style={consultStyles.label}>问题归纳</AppText>
      {analysis.summary ? <AppText style={consultStyles.lead}>{analysis.summary}</AppText> : null}
      {analysis.limitations ? <AppText style={consultStyles.muted}>{analysis.limitations}</AppText> : null}
      <Mechanisms items={analysis.mechanisms} />
    </View>
  );
}

function Plan({ payload }: { payload: ConsultTurnPayload }) {
  const { plan } = payload;
  // A plan can be present and still say nothing. Empty step lists with "." as the department leave
  // the whole section out.
  if (!plan || !hasRenderablePlan(payload)) return null;
  const { tonight, thisWeek, whenToSeekCare } = plan;
  return (
    <View style={styles.plan}>
      <PlanSteps tonight={tonight} thisWeek={thisWeek} />
      <CareAdvice care={whenToSeekCare} />
    </View>
  );
}

/** One reply of the consultation, under the bubble that speaks it. */
export function ConsultResultBubble(props: Props) {
  const { payload, summaryPreview, onSendChip } = props;
  const { safety, ack, heard, collectedSlots, dataEvidence, showDisclaimer } = payload;
  // Comes before everything else, so a question, chips or a disclaimer in the same payload stay
  // hidden beside a warning.
  if (safety) return <SafetyBox {...safety} />;
  // The message's chips win even when they are an empty list, since ?? passes over only null and
  // undefined; [] therefore hides the payload's own. The filter then applies to whichever list was
  // taken.
  const chips = (props.followUpChips ?? payload.followUpChips ?? []).filter(isVisibleNightSchoolChip);
  // ack is skipped when it equals the opening words, so the same sentence does not appear twice.
  // Conditions on text and lengths end in null, because a bare 0 or empty string inside a View is
  // an error in React Native. The chips' scroll view lets a tap through while the keyboard is up;
  // otherwise the first tap would only close it.
  return (
    <View style={styles.block}>
      {ack && ack !== openingWords(payload) ? <AppText style={consultStyles.text}>{ack}</AppText> : null}
      {heard ? (
        <View style={consultStyles.part}>
          <AppText style={consultStyles.label}>我听到的</AppText>
          <AppText style={consultStyles.text}>{heard}</AppText>
        </View>
      ) : null}
      {collectedSlots?.length ? <Facts slots={collectedSlots} /> : null}
      <Analysis payload={payload} />
      <Plan payload={payload} />
      {dataEvidence ? <ConsultDataEvidenceCard evidence={dataEvidence} /> : null}
      <Question {...props} />
      {showDisclaimer ? <AppText style={consultStyles.caption}>{CONSULT_DISCLAIMER_TEXT}</AppText> : null}
      {summaryPreview ? (
        <ConsultSummaryFooter
          preview={summaryPreview}
          onPress={() => openPage("consultHistory", { sessionId: summaryPreview.sessionId })}
        />
      ) : null}
      {chips.length && onSendChip ? (
        <ScrollView
          horizontal
          keyboardShouldPersistTaps="handled"
          showsHorizontalScrollIndicator={false}
          contentContainerStyle={styles.scrolled}
        >
          {chips.map((chip) => (
            <Pressable
              key={chip}
              role="button"
              onPress={() => onSendChip(chip)}
              style={({ pressed }) => [styles.chip, pressed && consultStyles.pressed]}
            >
              <AppText style={styles.chipLabel}>{chip}</AppText>
            </Pressable>
          ))}
        </ScrollView>
      ) : null}
    </View>
  );
}

/** The avatar beside the bubble above, and the gap after it. */
const INDENT = 28 + Spacing.sm;
/**
 * Spread into both the options and the chips, so they keep the same height for a finger. "as
 * const" keeps "center" a literal type, which the style types ask for.
 */
const touchable = {
  justifyContent: "center",
  minHeight: 44,
  paddingHorizontal: 14,
  borderRadius: Radius.pill,
} as const;

/**
 * On an option, maxWidth makes a long label wrap inside the row instead of running past it. Facts
 * are capped at 140, so a long value grows downwards.
 */
const styles = StyleSheet.create({
  block: { gap: Spacing.xl, marginLeft: INDENT, marginTop: Spacing.sm, marginBottom: Spacing.lg },
  safety: { borderColor: Colors.semantic.error, backgroundColor: Colors.semantic.errorGlow },
  safetyTitle: { ...Typography.styles.cardTitle, color: Colors.semantic.error },
  scrolled: { gap: Spacing.sm },
  fact: {
    maxWidth: 140,
    gap: 2,
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderRadius: Radius.tag,
    backgroundColor: Colors.bg.card2,
  },
  factValue: { ...Typography.styles.secondary, color: Colors.text.primary },
  analysis: { gap: Spacing.sm },
  plan: { gap: Spacing.lg },
  question: { padding: Spacing.lg, backgroundColor: Colors.brand.primaryGlow },
  asked: { gap: Spacing.md },
  options: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  /** Several answers of equal weight: none of them is the filled button. */
  option: { ...touchable, maxWidth: "100%", backgroundColor: Colors.brand.primaryGlowStrong },
  optionLabel: { ...Typography.styles.secondaryAction, color: Colors.text.primary },
  chip: { ...touchable, backgroundColor: Colors.bg.card2 },
  chipLabel: { ...Typography.styles.secondary, color: Colors.brand.primaryLight },
});
