import { StyleSheet, View } from "react-native";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { type CreativeTool, creativeTools } from "@/features/talk/creativeTools/creativeTools";
import { isToolAvailable } from "@/features/talk/creativeTools/toolTiers";
import { AppText, Button, Colors, getIcon, Spacing, TagColors, Typography } from "@/ui";
import { bubbleStyles } from "../bubbles/bubbleStyles";
import { VelmoAvatarChip } from "../bubbles/VelmoAvatarChip";
import { ToolFrame } from "./forms/ToolFrame";
import { ToolInput } from "./ToolInput";
import type { ToolActionHandler } from "./toolTypes";

interface Props {
  msg: ChatMessage;
  mood: string;
  onAction: ToolActionHandler;
  onShareDream?: (text: string) => void;
}

function ToolOutput({ tool }: { tool: CreativeTool }) {
  const Icon = getIcon(tool.icon);
  return (
    <View role="status" aria-live="polite" style={[bubbleStyles.ai, styles.running]}>
      <Icon size={24} active />
      <AppText style={styles.waiting}>生成中...</AppText>
    </View>
  );
}

function ToolDone({ tool, msg, onAction, onShareDream }: Omit<Props, "mood"> & { tool: CreativeTool }) {
  const { output = "", footerActions } = msg;
  return (
    <ToolFrame tool={tool} badge={<AppText style={styles.done}>完成</AppText>}>
      <AppText selectable style={bubbleStyles.text}>
        {output}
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
  const { msg, mood, onAction } = props;
  const { tool: toolId = "", state = "opened" } = msg;
  const tool = creativeTools[toolId];
  if (!tool || (state === "opened" && !isToolAvailable(toolId))) return null;
  const submit: Parameters<typeof ToolInput>[0]["onSubmit"] = (payload) => onAction(msg, "submit", payload);
  return (
    <View style={bubbleStyles.row}>
      <VelmoAvatarChip mood={mood} />
      {state === "opened" ? (
        <ToolInput tool={tool} onSubmit={submit} />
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
