import { StyleSheet, View } from "react-native";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { keepToolForm } from "@/features/talk/chat/model/toolCards";
import { getCreativeTool, getKnownTool } from "@/features/talk/creativeTools/creativeTools";
import { ToolFrame } from "@/features/talk/creativeTools/forms/ToolFrame";
import { ToolInput } from "@/features/talk/creativeTools/forms/ToolInput";
import type { ToolWords } from "@/features/talk/creativeTools/toolTypes";
import { AppText, Button, Colors, getIcon, LiveText, Spacing, TagColors, Typography } from "@/ui";
import { bubbleStyles } from "../bubbles/bubbleStyles";
import { VelmoAvatarChip } from "../bubbles/VelmoAvatarChip";
import type { ToolActionHandler } from "./toolTypes";

interface Props {
  msg: ChatMessage;
  mood: string;
  onAction: ToolActionHandler;
  onShareDream?: (text: string) => void;
}

function ToolOutput({ tool }: { tool: ToolWords }) {
  const Icon = getIcon(tool.id);
  return (
    <View style={[bubbleStyles.ai, styles.running]}>
      <Icon size={24} active />
      <LiveText style={styles.waiting}>生成中...</LiveText>
    </View>
  );
}

function ToolDone({ tool, msg, onAction, onShareDream }: Omit<Props, "mood"> & { tool: ToolWords }) {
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
  const { state = "opened" } = msg;
  const tool = getKnownTool(msg.tool);
  const openTool = state === "opened" ? getCreativeTool(msg.tool) : undefined;
  if (!tool || (state === "opened" && !openTool)) return null;
  return (
    <View style={bubbleStyles.row}>
      <VelmoAvatarChip mood={mood} />
      {openTool ? (
        <ToolInput
          tool={openTool}
          asked={msg.toolState}
          onFill={(filled) => void keepToolForm(msg.id ?? "", filled)}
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
