/*
 * Shows a lamp session that startLampSession drives. Stage, countdown, phase and remaining time
 * arrive as partial changes and are merged into the view state, from which describe makes the
 * texts; scale and glow go straight into Animated values, so the light can move without a
 * re-render. usePractice is given the config only while the player is visible. Closing the screen
 * goes through the session's close, and the outcome the session reports is what onClose receives.
 */
import { useEffectEvent, useState } from "react";
import { Animated, Easing, StyleSheet, View } from "react-native";
import { type PillowStatus, useSensorBridge } from "@/features/sound/bridge";
import { AppText, Typography } from "@/ui";
import { describeBreathPhase, formatRemainClock, SCALE_AT_REST } from "./breathTimeline";
import { LampLight } from "./LampLight";
import { type LampView, startLampSession } from "./lampSession";
import { SessionScreen } from "./SessionScreen";
import { SoftText } from "./SoftText";
import type { MeditationPlayerProps, PillowTarget } from "./types";
import { usePractice } from "./usePractice";

const GOING_OUT_MS = 900;

const AT_REST: LampView = { stage: "intro", countdown: 3, phase: "inhale", remainingMs: 0, pillow: "none" };

const LOST = "\n枕头没跟上，先跟着屏幕呼吸";
/**
 * Added below the countdown. Settling and following read the same here, as the breathing has not
 * begun; once it has, only a lost pillow is mentioned.
 */
const PREPARING = { none: "", settling: "\n枕头在稳住气压", follows: "\n枕头在稳住气压", lost: LOST };

/** How fast the sleeper breathes, as the pillow under his head feels it. */
function measuredBreath(target: PillowTarget, status: PillowStatus | null): string {
  // A reading counts only if it comes from the very pillow chosen for this session. 14.6 shows as
  // 15, while a missing rate, or one such as 0.4 that rounds to 0, shows nothing.
  const rate = status?.connected && status.sn === target.sn ? Math.round(status.breathRate ?? 0) : 0;
  return rate > 0 ? `\n大约 ${rate} 次/分` : "";
}

/**
 * While breathing, the hint is the clock, then the measured rate, then the notice of a lost
 * pillow. The added texts bring their own line break, so an empty one leaves no blank line.
 */
function describe(view: LampView, measured: string): [label: string, hint: string] {
  const { stage, countdown, phase, remainingMs, pillow } = view;
  if (stage === "intro") return ["准备", (countdown > 0 ? String(countdown) : "开始") + PREPARING[pillow]];
  if (stage === "outro") return ["今晚到这里", "灯灭了"];
  return [describeBreathPhase(phase), formatRemainClock(remainingMs) + measured + (pillow === "lost" ? LOST : "")];
}

/** A lamp in the dark that breathes 4-7-8 and goes out. */
export function MeditationLampPlayer({ visible, config, onClose }: MeditationPlayerProps) {
  const [view, setView] = useState(AT_REST);
  // Held in state so that every render uses the same value. The glow starts at 0, which keeps the
  // lamp dark until the session first lights it.
  const [scale] = useState(() => new Animated.Value(SCALE_AT_REST));
  const [glow] = useState(() => new Animated.Value(0));
  const goOut = (value: Animated.Value, toValue: number) =>
    Animated.timing(value, {
      toValue,
      duration: GOING_OUT_MS,
      easing: Easing.inOut(Easing.quad),
      useNativeDriver: false,
    });
  // The session outlives many renders; through this event its outcome reaches the current onClose,
  // not the one from the render that started it.
  const report = useEffectEvent(onClose);
  const session = usePractice(visible ? config : null, (chosen) =>
    startLampSession(
      chosen,
      {
        show: (change) => setView((last) => ({ ...last, ...change })),
        light(nextScale, nextGlow) {
          scale.setValue(nextScale);
          glow.setValue(nextGlow);
        },
        // Both run together for 900 ms, so the lamp is smallest just as its glow reaches 0.
        putOut: () => Animated.parallel([goOut(scale, 0.2), goOut(glow, 0)]).start(),
      },
      (outcome) => report(outcome),
    ),
  );

  const target = config?.pillowTarget;
  // The bridge is asked for only while the player is visible and a pillow was chosen.
  const { pillowStatus } = useSensorBridge(visible && target !== undefined);
  const [label, hint] = describe(view, target ? measuredBreath(target, pillowStatus) : "");
  return (
    <SessionScreen visible={visible && config !== null} color="#070910" onClose={() => session.current?.close()}>
      <View style={styles.middle}>
        <Animated.View style={{ opacity: glow, transform: [{ scale }] }}>
          <LampLight />
        </Animated.View>
        <View style={styles.texts}>
          <SoftText style={styles.label}>{label}</SoftText>
          <AppText style={styles.hint}>{hint}</AppText>
        </View>
      </View>
    </SessionScreen>
  );
}

/**
 * Digits of equal width keep the centred clock from shifting as it counts.
 */
const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: "center", justifyContent: "center", gap: 48 },
  texts: { alignItems: "center", gap: 10, paddingHorizontal: 24 },
  label: {
    ...Typography.styles.screenTitle,
    fontWeight: "400",
    letterSpacing: 4,
    textAlign: "center",
    color: "rgba(226,228,244,0.82)",
  },
  hint: {
    ...Typography.styles.body,
    fontVariant: ["tabular-nums"],
    textAlign: "center",
    color: "rgba(178,184,212,0.62)",
  },
});
