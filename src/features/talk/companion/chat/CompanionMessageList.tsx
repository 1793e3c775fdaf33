import {
  type ComponentRef,
  memo,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from "react";
import { type NativeScrollEvent, type NativeSyntheticEvent, ScrollView, StyleSheet, View } from "react-native";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { ConsultResultBubble } from "@/features/talk/consult/ui/ConsultResultBubble";
import { Spacing } from "@/ui";
import { AgentResultBubble } from "../agent/AgentResultBubble";
import { AIBubble } from "../bubbles/AIBubble";
import { bubbleStyles } from "../bubbles/bubbleStyles";
import { DateDivider, TypingIndicator, UserBubble } from "../bubbles/simpleBubbles";
import { VelmoAvatarChip } from "../bubbles/VelmoAvatarChip";
import { ReverseAlarmCounter } from "../tools/ReverseAlarmCounter";
import { ToolCard } from "../tools/ToolCard";
import type { ToolActionHandler } from "../tools/toolTypes";
import { MessageBoundary } from "./MessageBoundary";

/** What the cards of the conversation can set going; the same functions for as long as the screen lives. */
export interface MessageActions {
  onSendChip: (text: string) => void;
  onConsultOption: (slotKey: string, optionId: string, label: string, questionId?: string, sessionId?: string) => void;
  onOpenConsultHistory: (sessionId?: string) => void;
  onOpenShop: () => void;
  onShareSleepReport?: (text: string, title: string) => void;
  onToolAction: ToolActionHandler;
  onShareDream?: (text: string) => void;
}

interface RowProps {
  message: ChatMessage;
  mood: string;
  /** Its card holds the question that the consultation waits for. */
  takesAnswer: boolean;
  /** Its face moves; dozens of them at once would keep the phone busy. */
  isLively: boolean;
  actions: MessageActions;
}

// TODO(dreams): the cards of dreams, letters and interpretations
function MessageRow({ message, mood, takesAnswer, isLively, actions }: RowProps): ReactNode {
  const { role, text, agentResult, consultPayload } = message;
  if (role === "date") return <DateDivider text={text} />;
  if (role === "user") return <UserBubble msg={message} />;
  if (role === "tool") {
    return <ToolCard msg={message} mood={mood} onAction={actions.onToolAction} onShareDream={actions.onShareDream} />;
  }
  if (role !== "ai") return null;
  const { onSendChip, onConsultOption, onOpenConsultHistory, onOpenShop, onShareSleepReport } = actions;
  return (
    <>
      <AIBubble msg={message} mood={mood} isLively={isLively} onSendChip={onSendChip} />
      {agentResult ? (
        <AgentResultBubble
          payload={agentResult}
          followUpChips={message.agentFollowUpChips}
          reportSummary={text}
          onSendChip={onSendChip}
          onOpenShop={onOpenShop}
          onShareToDiscover={onShareSleepReport}
        />
      ) : null}
      {consultPayload ? (
        <ConsultResultBubble
          payload={consultPayload}
          followUpChips={message.consultFollowUpChips}
          summaryPreview={message.consultSummaryPreview}
          onSendChip={onSendChip}
          onOpenConsultHistory={onOpenConsultHistory}
          onSelectOption={takesAnswer ? onConsultOption : undefined}
        />
      ) : null}
    </>
  );
}

/** A long conversation is redrawn with every new line; its older rows need not be. */
const Row = memo(MessageRow);

/** Questions are numbered anew in each consultation. */
interface OpenQuestion {
  sessionId: string;
  questionId: string;
}

const asks = ({ consultPayload }: ChatMessage, open: OpenQuestion | undefined): boolean =>
  open !== undefined && consultPayload?.sessionId === open.sessionId && consultPayload.question?.id === open.questionId;

interface Props {
  scrollRef: RefObject<ComponentRef<typeof ScrollView> | null>;
  messages: readonly ChatMessage[];
  mood: string;
  isTyping: boolean;
  /** The user stays in bed with the reverse alarm. */
  isLyingIn: boolean;
  activeConsultQuestion: OpenQuestion | undefined;
  actions: MessageActions;
  onScrollToBottom: () => void;
}

const PAGE = 16;
/** More than a screen shows at once. */
const LIVELY = 8;
/** Two screens ahead: a browser keeps the reader's place only while something stands above it. */
const NEAR_TOP = 1600;
const NEAR_END = 40;

/** The newest messages; older ones join as the reader goes up. */
export function CompanionMessageList(props: Props) {
  const { scrollRef, messages, mood, isTyping, isLyingIn, activeConsultQuestion, actions, onScrollToBottom } = props;
  const [shown, setShown] = useState(PAGE);
  const last = messages.at(-1);
  const signature = `${messages.length}:${last?.id ?? ""}:${last?.role ?? ""}`;
  const scroll = useEffectEvent(onScrollToBottom);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a message that came or went at the end moves the list
  useEffect(() => scroll(), [signature]);
  const lastOffset = useRef(0);
  const followsEnd = useRef(true);
  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
    const { y } = contentOffset;
    // The list also passes its top on its own way down to the newest message.
    const goesUp = y < lastOffset.current;
    lastOffset.current = y;
    const isAtEnd = y + layoutMeasurement.height > contentSize.height - NEAR_END;
    followsEnd.current = isAtEnd || (followsEnd.current && !goesUp);
    if (goesUp && y < NEAR_TOP && shown < messages.length) setShown(shown + PAGE);
  };
  const first = Math.max(0, messages.length - shown);
  return (
    <ScrollView
      ref={scrollRef}
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      maintainVisibleContentPosition={{ minIndexForVisible: 0 }}
      onScroll={onScroll}
      scrollEventThrottle={100}
      onLayout={() => {
        // A hint or a card that takes room must not cover the newest words.
        if (followsEnd.current) onScrollToBottom();
      }}
      contentContainerStyle={styles.content}
      style={styles.list}
    >
      {messages.slice(first).map((message, index) => (
        <MessageBoundary key={message.id ?? `${message.role}${first + index}`} text={message.text}>
          <Row
            message={message}
            mood={mood}
            takesAnswer={asks(message, activeConsultQuestion)}
            isLively={first + index >= messages.length - LIVELY}
            actions={actions}
          />
        </MessageBoundary>
      ))}
      {isTyping ? <TypingIndicator mood={mood} /> : null}
      {isLyingIn ? (
        <View style={bubbleStyles.row}>
          <VelmoAvatarChip mood={mood} />
          <ReverseAlarmCounter />
        </View>
      ) : null}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  content: { width: "100%", maxWidth: 720, alignSelf: "center", padding: Spacing.lg, paddingBottom: Spacing.md },
});
