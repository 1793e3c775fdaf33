/*
 * Draws a tool message of the conversation next to Velmo's avatar, choosing the view by the
 * message's state. An "opened" card shows the form, "output" shows that the tool is at work, and
 * any other state shows the finished text. The card doesn't change the state itself: it reports a
 * submit or a footer press through onAction and is drawn anew when the message changes. What the
 * user fills in goes to keepToolForm under the message's id, so it outlives the mounted form.
 */
import type { ComponentRef, Ref } from "react";
import { StyleSheet, View } from "react-native";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { keepToolForm } from "@/features/talk/chat/model/toolCards";
import { useToolForm } from "@/features/talk/chat/model/toolForms";
import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import { ToolFrame } from "@/features/talk/creativeTools/forms/ToolFrame";
import { ToolGlyph } from "@/features/talk/creativeTools/forms/ToolGlyph";
import { ToolInput } from "@/features/talk/creativeTools/forms/ToolInput";
import type { ToolWords } from "@/features/talk/creativeTools/toolTypes";
import { AppText, Button, Colors, LiveText, Spacing, TagColors, Typography } from "@/ui";
import { useDrawings } from "@/ui/DrawnText";
import { bubbleStyles } from "../bubbles/bubbleStyles";
import { VelmoAvatarChip } from "../bubbles/VelmoAvatarChip";
import type { ToolActionHandler } from "./toolTypes";

interface Props {
  msg: ChatMessage;
  mood: string;
  /** On the newest card: a form higher than the screen is read from its beginning. */
  newestRef?: Ref<ComponentRef<typeof View>>;
  onAction: ToolActionHandler;
  /**
   * Without this handler a finished dream has no share button.
   */
  onShareDream?: (text: string) => void;
}

/**
 * Stands for the time between submit and answer; it takes no message, since there is no text to
 * show yet.
 */
const ToolOutput = ({ tool }: { tool: ToolWords }) => (
  <View style={[bubbleStyles.ai, styles.running]}>
    <ToolGlyph glyph={tool.glyph} size={22} />
    <LiveText style={styles.waiting}>生成中...</LiveText>
  </View>
);

/**
 * footerActions is both the switch and the label: a role play shows "下一幕" until its last scene
 * leaves the field undefined. Sharing goes by the id, so dream_swap offers it and role_play
 * doesn't.
 */
function ToolDone({ tool, msg, onAction, onShareDream }: Omit<Props, "mood" | "newestRef"> & { tool: ToolWords }) {
  const { output = "", footerActions } = msg;
  const draw = useDrawings();
  return (
    <ToolFrame tool={tool} badge={<AppText style={styles.done}>完成</AppText>}>
      <AppText selectable style={bubbleStyles.text}>
        {draw(output)}
      </AppText>
      {onShareDream && tool.id.startsWith("dream_") ? (
        <Button label="分享到朋友圈" variant="ghost" onPress={() => onShareDream(output)} />
      ) : null}
      {footerActions ? (
        <Button label={footerActions} variant="secondary" onPress={() => onAction(msg, "footer")} />
      ) : null}
    </ToolFrame>
  );
}

/** A creative tool in the conversation: its form, then its work, then what came of it. */
export function ToolCard(props: Props) {
  const { msg, mood, newestRef, onAction } = props;
  // A message without a state counts as a form that hasn't been sent.
  const { state = "opened" } = msg;
  const tool = getCreativeTool(msg.tool);
  // This hook has to stay above the early return, because React needs the same hooks in each
  // render.
  const filled = useToolForm(msg.id);
  // The card of a tool that only a newer app knows.
  if (!tool) return null;
  // Words from useToolForm win over msg.toolState, which is used only when there are none. The id
  // falls back to an empty string for keepToolForm, as a message may lack one.
  return (
    <View ref={newestRef} style={bubbleStyles.row}>
      <VelmoAvatarChip mood={mood} />
      {state === "opened" ? (
        <ToolInput
          tool={tool}
          asked={filled ?? msg.toolState}
          onFill={(words) => void keepToolForm(msg.id ?? "", words)}
          onSubmit={(payload) => onAction(msg, "submit", payload)}
        />
      ) : state === "output" ? (
        <ToolOutput tool={tool} />
      ) : (
        <ToolDone {...props} tool={tool} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  running: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  waiting: { ...Typography.styles.secondary, color: Colors.text.muted },
  done: {
    ...Typography.styles.caption,
    paddingHorizontal: 6,
    borderRadius: 8,
    overflow: "hidden",
    ...TagColors.success,
  },
});
