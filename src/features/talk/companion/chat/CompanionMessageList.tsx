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
import { useStored } from "@/core/useStored";
import { standinProfile } from "@/features/mind/dreams/proxy/standinStore";
import { type CarriedCard, cardsOf, useCardView } from "@/features/talk/cards/messageCards";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { DreamWeatherCard } from "@/features/talk/dreams/DreamWeatherCard";
import { Spacing } from "@/ui";
import { AgentResultBubble } from "../agent/AgentResultBubble";
import { AIBubble } from "../bubbles/AIBubble";
import { bubbleStyles } from "../bubbles/bubbleStyles";
import { DateDivider, TypingIndicator, UserBubble } from "../bubbles/simpleBubbles";
import { VelmoAvatarChip } from "../bubbles/VelmoAvatarChip";
import { ToolCard } from "../tools/ToolCard";
import type { ToolActionHandler } from "../tools/toolTypes";
import { MessageBoundary } from "./MessageBoundary";
import { type MessageListHandle, useNewestInView } from "./useNewestInView";

/** What the cards of the conversation can set going; the same functions for as long as the screen lives. */
export interface MessageActions {
  onSendChip: (text: string) => void;
  onShareSleepReport?: (text: string, title: string) => void;
  onToolAction: ToolActionHandler;
  onShareDream?: (text: string) => void;
}

interface RowProps {
  message: ChatMessage;
  mood: string;
  /** Set on the last word of the conversation. */
  newestRef?: RefObject<ComponentRef<typeof View> | null>;
  /** A card is seen only now, and makes the list longer. */
  onLate: () => void;
  /** Velmo's face moves beside it; dozens of faces at once would keep the phone busy. */
  isLively: boolean;
  actions: MessageActions;
}

type CardProps = CarriedCard & Pick<RowProps, "message" | "newestRef" | "onLate"> & Pick<MessageActions, "onSendChip">;

function Card({ field, onLate, ...props }: CardProps) {
  const CardView = useCardView(field);
  const [wasThere] = useState(CardView !== undefined);
  const tellLate = useEffectEvent(onLate);
  useEffect(() => {
    if (CardView && !wasThere) tellLate();
  }, [CardView, wasThere]);
  return CardView && <CardView {...props} />;
}

function MessageRow({ message, mood, newestRef, onLate, isLively, actions }: RowProps): ReactNode {
  const { role, text, agentResult } = message;
  if (role === "date") return <DateDivider text={text} />;
  if (role === "user") return <UserBubble msg={message} />;
  if (role === "tool") {
    const { onToolAction: onAction, onShareDream } = actions;
    return <ToolCard msg={message} {...{ mood, newestRef, onAction, onShareDream }} />;
  }
  if (role !== "ai") return null;
  const { onSendChip, onShareSleepReport } = actions;
  const cards = cardsOf(message);
  return (
    <>
      {/* Where nothing else matters more, what was asked is answered in the first words, above a long table. */}
      <View ref={cards.length ? undefined : newestRef} collapsable={false}>
        <AIBubble
          msg={message}
          mood={mood}
          isLively={isLively}
          isNewest={newestRef !== undefined}
          onSendChip={onSendChip}
        />
        {agentResult ? (
          <AgentResultBubble
            payload={agentResult}
            followUpChips={message.agentFollowUpChips}
            reportSummary={text}
            onSendChip={onSendChip}
            onShareToDiscover={onShareSleepReport}
          />
        ) : null}
      </View>
      {cards.map((carried) => (
        <Card key={carried.field} {...carried} {...{ message, newestRef, onLate, onSendChip }} />
      ))}
    </>
  );
}

/** A long conversation is redrawn with every new line; its older rows need not be. */
const Row = memo(MessageRow);

/** Once Velmo has gone into a dream, she knows what the next ones may be like. */
function DreamWeather({ mood }: { mood: string }) {
  const hasDreamt = useStored(standinProfile, ({ totalDispatches }) => totalDispatches > 0);
  if (!hasDreamt) return null;
  return (
    <View style={bubbleStyles.row}>
      <VelmoAvatarChip mood={mood} />
      <View style={styles.weather}>
        <DreamWeatherCard inline />
      </View>
    </View>
  );
}

interface Props {
  listRef: RefObject<MessageListHandle | null>;
  messages: readonly ChatMessage[];
  mood: string;
  isTyping: boolean;
  actions: MessageActions;
  isKeyboardUp: boolean;
  /** The keyboard is the composer's, and no card's. */
  isWriting: RefObject<boolean>;
  onScrollToBottom: () => void;
}

const PAGE = 16;
/** How many faces move: more than a screen shows at once. */
const LIVELY = 8;
/** Older messages join two screens ahead: a browser keeps the reader's place only while something stands above it. */
const NEAR_TOP = 1600;
const NEAR_END = 40;

/** The newest messages; older ones join as the reader goes up. */
export function CompanionMessageList(props: Props) {
  const { messages, mood, isTyping, actions } = props;
  const { isKeyboardUp, isWriting, onScrollToBottom } = props;
  const { view, frame, end, newest, onContentSizeChange, showField } = useNewestInView(props.listRef);
  const [shown, setShown] = useState(PAGE);
  const last = messages.at(-1);
  const signature = `${messages.length}:${last?.id ?? ""}:${last?.role ?? ""}`;
  const lastOffset = useRef(0);
  const followsEnd = useRef(true);
  const scroll = useEffectEvent(onScrollToBottom);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a message that came or went at the end moves the list
  useEffect(() => {
    // The list follows its end, also for a card that comes late. The list grew shorter when the typing ended: that is
    // no reader on his way up.
    followsEnd.current = true;
    lastOffset.current = 0;
    scroll();
  }, [signature]);
  const followEnd = () => {
    if (followsEnd.current) onScrollToBottom();
  };
  const settle = useEffectEvent(followEnd);
  // Only now it is known what matters of the last card: on a small phone not its end.
  useEffect(() => {
    if (!isTyping) settle();
  }, [isTyping]);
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
    <View ref={frame} style={styles.list}>
      <ScrollView
        ref={view}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        maintainVisibleContentPosition={{ minIndexForVisible: 0 }}
        onScroll={onScroll}
        scrollEventThrottle={100}
        onContentSizeChange={onContentSizeChange}
        onLayout={() => {
          // A hint or a card that takes room must not cover the newest words, nor the keyboard what is typed.
          if (isKeyboardUp && !isWriting.current) void showField();
          else followEnd();
        }}
        contentContainerStyle={styles.content}
        style={styles.list}
      >
        <DreamWeather mood={mood} />
        {messages.slice(first).map((message, index) => {
          const at = first + index;
          return (
            <MessageBoundary key={message.id ?? `${message.role}${at}`} text={message.text}>
              <Row
                message={message}
                mood={mood}
                onLate={followEnd}
                newestRef={message === last && !isTyping ? newest : undefined}
                isLively={at >= messages.length - LIVELY}
                actions={actions}
              />
            </MessageBoundary>
          );
        })}
        {isTyping ? <TypingIndicator mood={mood} /> : null}
        <View ref={end} style={styles.end} />
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  weather: { flex: 1, minWidth: 0 },
  list: { flex: 1 },
  content: { width: "100%", maxWidth: 720, alignSelf: "center", padding: Spacing.lg, paddingBottom: 0 },
  end: { height: Spacing.md },
});
