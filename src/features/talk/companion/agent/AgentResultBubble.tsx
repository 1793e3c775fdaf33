/*
 * Draws what an agent tool found as one block in the conversation: a card chosen by the payload's
 * kind, then a share button, a source line and follow-up chips where they apply. AgentResultBubble
 * passes its props on to PayloadCard, whose switch narrows the payload, so that a branch reads
 * just the fields of its own kind. Taps leave through the two callbacks or through openPage. These
 * functions hold no state themselves; a changed payload simply gives another card.
 */
import type { ReactElement } from "react";
import { StyleSheet, View } from "react-native";
import { isVisibleNightSchoolChip } from "@/core/nightSchoolEntry";
import type { AgentPayload, ProductItem, TaskItem } from "@/features/talk/agent/agentTypes";
import { ChatBubbleRichText } from "@/features/talk/chat/text/ChatBubbleRichText";
import { AppText, BorderColor, Button, Colors, openPage, Pressable, Spacing } from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";
import { ReplyChips } from "../bubbles/simpleBubbles";
import { AgentReportCard } from "./AgentReportCard";
import { AgentTable } from "./AgentTable";
import { ChatSoundPicker } from "./ChatSoundPicker";
import { cardStyles } from "./cardStyles";

interface Props {
  payload: AgentPayload;
  followUpChips?: string[];
  /**
   * Goes to the share button alone; an empty string hides that button.
   */
  reportSummary: string;
  onSendChip: (text: string) => void;
  /**
   * Called with the summary first and the title second. Where it is left out, a report has no
   * share button.
   */
  onShareToDiscover?: (summary: string, title: string) => void;
}

/**
 * The whole row is one button, named after the product, which opens the shop at its id. An empty
 * aiReason falls back to the summary, as a missing one does. Energy is rounded, so 12.6 reads 13,
 * while the price in yuan is shown as it came.
 */
const Products = ({ items }: { items: ProductItem[] }) =>
  items.map(({ id, icon, name, summary, aiReason, rmbPrice, energyPrice }) => (
    <Pressable
      key={id}
      role="button"
      aria-label={name}
      onPress={() => openPage("shop", { productId: id })}
      style={cardStyles.row}
    >
      <DrawnEmoji emoji={icon} size={24} />
      <View style={cardStyles.rowTexts}>
        <AppText style={cardStyles.title}>{name}</AppText>
        <AppText style={cardStyles.caption} numberOfLines={2}>
          {aiReason || summary}
        </AppText>
        <AppText style={cardStyles.price}>
          ¥{rmbPrice} · {Math.round(energyPrice)} 能量
        </AppText>
      </View>
    </Pressable>
  ));

/**
 * These rows can't be pressed. A reward is left out when it is undefined, not when it is 0, which
 * reads "+0 能量"; an empty hint leaves no line.
 */
const Tasks = ({ items }: { items: TaskItem[] }) =>
  items.map(({ id, name, hint, energyReward }) => (
    <View key={id} style={cardStyles.row}>
      <View style={cardStyles.rowTexts}>
        <AppText style={cardStyles.title}>{name}</AppText>
        {hint ? <AppText style={cardStyles.caption}>{hint}</AppText> : null}
      </View>
      {energyReward === undefined ? null : <AppText style={cardStyles.price}>+{energyReward} 能量</AppText>}
    </View>
  ));

/** Says what it answers, so that the compiler names a kind of payload which isn't drawn. */
function PayloadCard({ payload }: Pick<Props, "payload">): ReactElement | null {
  switch (payload.kind) {
    // The payload's fields become the picker's props by name, so a field renamed on one side has
    // to be renamed on the other.
    case "sounds":
      return <ChatSoundPicker {...payload} />;
    case "report":
      return <AgentReportCard {...payload} />;
    case "table":
      // AgentTable takes just columns and rows from the spread; the title and the summary are
      // drawn around it here.
      return (
        <View style={cardStyles.card}>
          <AppText style={cardStyles.title}>{payload.title}</AppText>
          <AgentTable {...payload} />
          {payload.summary ? <AppText style={cardStyles.body}>{payload.summary}</AppText> : null}
        </View>
      );
    // Both kinds share a frame. The check of kind inside it also tells the compiler which type of
    // items goes to which list.
    case "products":
    case "tasks":
      return (
        <View style={cardStyles.card}>
          <AppText style={cardStyles.title}>{payload.title}</AppText>
          {payload.intro ? <AppText style={cardStyles.body}>{payload.intro}</AppText> : null}
          {payload.kind === "tasks" ? <Tasks items={payload.items} /> : <Products items={payload.items} />}
        </View>
      );
    case "progress":
      return (
        <View style={cardStyles.card}>
          <AppText style={cardStyles.title}>{payload.step}</AppText>
          {payload.detail ? <AppText style={cardStyles.body}>{payload.detail}</AppText> : null}
        </View>
      );
    // The warning styles stand last in their arrays, so they win over the card's own where both
    // set a value.
    case "error":
      return (
        <View style={[cardStyles.card, styles.problem]}>
          <AppText style={[cardStyles.title, styles.problemTitle]}>{payload.message}</AppText>
          {payload.suggest ? <AppText style={cardStyles.body}>{payload.suggest}</AppText> : null}
        </View>
      );
    // The two kinds differ in the field that carries the words. Without words there is no card at
    // all, though the source and the chips can still appear below.
    case "text":
    case "action": {
      const text = payload.kind === "text" ? payload.markdown : payload.message;
      return text ? (
        <View style={cardStyles.card}>
          <ChatBubbleRichText text={text} style={cardStyles.body} />
        </View>
      ) : null;
    }
  }
}

/** What one of Velmo's tools found, under the words that tell of it. */
export function AgentResultBubble(props: Props) {
  const { payload, followUpChips = [], reportSummary, onSendChip, onShareToDiscover } = props;
  // Filtered before the length is checked, so a list whose chips are all hidden leaves no empty
  // row.
  const chips = followUpChips.filter(isVisibleNightSchoolChip);
  // The id of a diary entry tells the user nothing.
  const source =
    payload.kind === "action" || payload.kind === "progress" ? undefined : payload.source?.replace(/ · dream_\w+$/, "");
  // A source such as "日记 · dream_a1" has become "日记" by now. The pattern is tied to the end, so
  // the same mark in the middle of a source stays. The field is read only after action and
  // progress are ruled out.
  return (
    <View style={styles.block}>
      <PayloadCard {...props} />
      {payload.kind === "report" && onShareToDiscover && reportSummary ? (
        <Button
          label="分享到zu"
          size="sm"
          variant="secondary"
          onPress={() => onShareToDiscover(reportSummary, payload.title)}
          style={styles.share}
        />
      ) : null}
      {source ? <AppText style={cardStyles.caption}>数据来源：{source}</AppText> : null}
      {chips.length ? <ReplyChips chips={chips} onSendChip={onSendChip} /> : null}
    </View>
  );
}

/**
 * The gap of block parts card, button, source and chips. A column stretches its children, so share
 * holds the button to its own width at the start.
 */
const styles = StyleSheet.create({
  block: { gap: Spacing.sm, marginLeft: 36, marginBottom: Spacing.lg },
  problem: { borderWidth: 1, borderColor: BorderColor.warning },
  problemTitle: { color: Colors.semantic.warning },
  share: { alignSelf: "flex-start" },
});
