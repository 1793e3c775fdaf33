import { StyleSheet, View } from "react-native";
import type { ConsultSession } from "@/features/talk/consult/consultTypes";
import { UNNAMED_CASE } from "@/features/talk/consult/session";
import { Colors, LiveText, Spacing, TextLink, Typography } from "@/ui";

interface Props {
  session: ConsultSession;
  onPause: () => void;
  onResume: () => void;
  onFinish: () => void;
}

export function ConsultControls({ session, onPause, onResume, onFinish }: Props) {
  const { status, topicLabel } = session;
  const isPaused = status === "paused";
  const isNamed = topicLabel && topicLabel !== UNNAMED_CASE;
  return (
    <View style={styles.row}>
      <LiveText standing style={styles.state} numberOfLines={1}>
        {`${isPaused ? "已暂停" : UNNAMED_CASE} · ${isNamed ? topicLabel : "本次咨询"}`}
      </LiveText>
      <TextLink label={isPaused ? "继续咨询" : "暂停咨询"} onPress={isPaused ? onResume : onPause} />
      <TextLink label="结束咨询" onPress={onFinish} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.lg,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.sm,
  },
  state: { ...Typography.styles.caption, flex: 1, minWidth: 0, color: Colors.text.muted },
});
