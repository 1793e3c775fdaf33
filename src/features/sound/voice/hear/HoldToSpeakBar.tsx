import { useEffect, useState, useSyncExternalStore } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { subscribeAppState } from "@/platform/appState";
import { AppText, Borders, Colors, Radius, Spacing, Typography } from "@/ui";
import { HoldToSpeakBubble } from "./HoldToSpeakBubble";
import { createHoldToSpeak, type HoldToSpeakHandlers, type HoldView } from "./holdToSpeak";

interface Props extends HoldToSpeakHandlers {
  disabled: boolean;
  disabledLabel?: string;
}

function labelFor({ phase, isCancelling }: HoldView): string {
  if (phase === "idle") return "按住 说话";
  if (phase === "transcribing") return "识别中…";
  if (phase === "authorizing") return "等待授权…";
  return isCancelling ? "松开手指，取消发送" : "松开 发送";
}

function createFollowingHold(first: HoldToSpeakHandlers) {
  let latest = first;
  const follow = (handlers: HoldToSpeakHandlers) => {
    latest = handlers;
  };
  return { hold: createHoldToSpeak(() => latest), follow };
}

/** The controller lives as long as the bar, and ends with it whatever runs. */
function useHoldToSpeak({ disabled, ...handlers }: Props) {
  const [{ hold, follow }] = useState(() => createFollowingHold(handlers));
  useEffect(() => follow(handlers));
  const view = useSyncExternalStore(hold.subscribe, hold.view);

  const takesClips = Boolean(handlers.onClip);
  useEffect(() => {
    if (takesClips) hold.warmUp();
  }, [hold, takesClips]);
  useEffect(() => {
    if (disabled) hold.stop();
  }, [hold, disabled]);
  useEffect(() => {
    const unsubscribe = subscribeAppState((isActive) => {
      if (!isActive) hold.stop();
    });
    return () => {
      unsubscribe();
      hold.stop();
    };
  }, [hold]);
  return { hold, view };
}

/** Press and hold to speak, slide up to cancel, let go to send. */
export function HoldToSpeakBar(props: Props) {
  const { disabled, disabledLabel } = props;
  const { hold, view } = useHoldToSpeak(props);
  const { phase, isCancelling } = view;
  const isBusy = phase === "authorizing" || phase === "transcribing";
  const isHeld = phase === "preparing" || phase === "recording";
  return (
    <View style={styles.place}>
      {phase === "idle" ? null : <HoldToSpeakBubble view={view} />}
      <View
        accessible
        role="button"
        aria-label="按住说话"
        aria-disabled={disabled}
        aria-busy={isBusy}
        // The finger may leave the bar, and no scrolling or menu takes it away.
        onStartShouldSetResponder={() => !disabled && phase !== "transcribing"}
        onResponderTerminationRequest={() => false}
        onResponderGrant={({ nativeEvent }) => hold.press(nativeEvent.pageY)}
        onResponderMove={({ nativeEvent }) => hold.move(nativeEvent.pageY)}
        onResponderRelease={() => hold.release()}
        onResponderTerminate={() => hold.release(true)}
        style={[
          styles.bar,
          isHeld && styles.held,
          isHeld && isCancelling && styles.cancelling,
          isBusy && styles.busy,
          disabled && styles.disabled,
        ]}
      >
        {isBusy ? <ActivityIndicator size="small" color={Colors.brand.primaryLight} /> : null}
        <AppText style={[styles.label, isHeld && styles.heldLabel]} numberOfLines={1}>
          {disabledLabel ?? labelFor(view)}
        </AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { flex: 1, minWidth: 0 },
  bar: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: Spacing.sm,
    minHeight: 44,
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.pill,
    backgroundColor: Colors.bg.card3,
    ...Borders.card,
    userSelect: "none",
  },
  held: { backgroundColor: Colors.brand.primaryButton, borderColor: Colors.brand.primaryLight },
  cancelling: { backgroundColor: "#8E2F3C", borderColor: Colors.semantic.error },
  busy: { opacity: 0.8 },
  disabled: { opacity: 0.55 },
  label: { ...Typography.styles.action, flexShrink: 1, color: Colors.text.primary },
  heldLabel: { color: Colors.text.onPrimary },
});
