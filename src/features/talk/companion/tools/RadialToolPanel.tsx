/*
 * Lays a set of tools in a circle around Velmo's avatar, inside a transparent modal. The window
 * size gives the layout, and `radialPlace` turns each tool's index into a position on it. Two
 * animated values, opacity and scale, are shared by the avatar and the tools: the effect runs them
 * up on opening, and `close` runs them down before it tells the caller. Choosing a tool or asking
 * for more skips that fade and calls the caller at once.
 */
import { useEffect, useRef, useState } from "react";
import { Animated, StyleSheet, useWindowDimensions, View } from "react-native";
import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import { ToolGlyph } from "@/features/talk/creativeTools/forms/ToolGlyph";
import { radialToolIds } from "@/features/talk/creativeTools/toolTiers";
import { AppModal, AppText, Borders, Colors, Pressable, PulseGlow, Radius, Spacing, Typography } from "@/ui";
import { Plus } from "@/ui/lineIcons";
import { VelmoAvatarChip } from "../bubbles/VelmoAvatarChip";
import { layoutRadial, radialPlace } from "./radialLayout";

interface Props {
  visible: boolean;
  onClose: () => void;
  onSelectTool: (toolId: string) => void;
  onShowAll: () => void;
}

/**
 * Side of the avatar's box. Half of it is taken off the layout's centre point, so a centre at x =
 * 200 puts the left edge at 160.
 */
const CENTRE = 80;
/**
 * Lets a name be this much wider than its node before it wraps.
 */
const LABEL_ROOM = 20;
const SMALL = 0.8;

/** The tools in a circle around Velmo. */
export function RadialToolPanel({ visible, onClose, onSelectTool, onShowAll }: Props) {
  const { width, height } = useWindowDimensions();
  const layout = layoutRadial(width, height);
  const places = radialToolIds();
  // The lazy initializer creates one value for the component's whole life; a new value on each
  // render would lose the running animation.
  const [opacity] = useState(() => new Animated.Value(0));
  const [scale] = useState(() => new Animated.Value(SMALL));
  // A ref, because it must block a second close at once and changes nothing on screen.
  const isClosing = useRef(false);

  // The last closing left opacity at 0 and scale at `SMALL`, and set `isClosing`. All three are
  // reset on each opening; without that, a reopened panel would ignore every attempt to close it.
  useEffect(() => {
    if (!visible) return;
    isClosing.current = false;
    opacity.setValue(0);
    scale.setValue(SMALL);
    Animated.parallel([
      Animated.timing(opacity, { toValue: 1, duration: 300, useNativeDriver: true }),
      Animated.spring(scale, { toValue: 1, friction: 8, tension: 40, useNativeDriver: true }),
    ]).start();
  }, [visible, opacity, scale]);

  // Serves both the backdrop and the system's close request. `onClose` runs when the fade has
  // ended, so the caller must not hide the modal earlier if the fade is to be seen. Until
  // `visible` goes false and true again, further calls do nothing.
  function close() {
    if (isClosing.current) return;
    isClosing.current = true;
    Animated.parallel([
      Animated.timing(opacity, { toValue: 0, duration: 200, useNativeDriver: true }),
      Animated.timing(scale, { toValue: SMALL, duration: 200, useNativeDriver: true }),
    ]).start(onClose);
  }

  return (
    <AppModal visible={visible} transparent animationType="none" onRequestClose={close}>
      <Pressable role="button" aria-label="关闭工具星盘" onPress={close} style={styles.backdrop} />
      <Animated.View style={[styles.layer, { opacity }]}>
        <Animated.View
          style={[styles.centre, { left: layout.x - CENTRE / 2, top: layout.y - CENTRE / 2, transform: [{ scale }] }]}
        >
          <PulseGlow color={Colors.brand.primary} intensity="medium" duration={4000}>
            <VelmoAvatarChip size={56} />
          </PulseGlow>
        </Animated.View>
        {places.map((id, index) => {
          // An id without a tool is left out, but `index` and `places.length` still count it: its
          // place stays empty and the others do not move.
          const tool = getCreativeTool(id);
          if (!tool) return null;
          const place = radialPlace(layout, index, places.length);
          return (
            <Animated.View
              key={id}
              style={[styles.node, place, { width: layout.nodeWidth, opacity, transform: [{ scale }] }]}
            >
              <Pressable role="button" aria-label={tool.name} onPress={() => onSelectTool(id)} style={styles.tool}>
                <ToolGlyph glyph={tool.glyph} size={22} />
                <AppText style={[styles.name, { width: layout.nodeWidth + LABEL_ROOM }]} numberOfLines={2}>
                  {tool.name}
                </AppText>
              </Pressable>
            </Animated.View>
          );
        })}
      </Animated.View>
      <View style={styles.footer}>
        <Pressable role="button" aria-label="更多工具" onPress={onShowAll} style={styles.more}>
          <Plus size={16} color={Colors.text.primary} />
          <AppText style={styles.moreText}>更多工具</AppText>
        </Pressable>
      </View>
    </AppModal>
  );
}

/**
 * The layer covers the backdrop, so `box-none` lets presses between the tools fall through and
 * close the panel. The avatar takes no presses either, for the same result. The 44-point minimums
 * keep small glyphs easy to hit.
 */
const styles = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: "rgba(11,14,26,0.94)" },
  layer: { ...StyleSheet.absoluteFill, pointerEvents: "box-none" },
  centre: {
    position: "absolute",
    width: CENTRE,
    height: CENTRE,
    alignItems: "center",
    justifyContent: "center",
    pointerEvents: "none",
  },
  node: { position: "absolute", alignItems: "center" },
  tool: { alignItems: "center", justifyContent: "center", gap: Spacing.xs, minWidth: 44, minHeight: 44 },
  name: { ...Typography.styles.caption, textAlign: "center", color: Colors.text.secondary },
  footer: { position: "absolute", right: 0, bottom: 80, left: 0, alignItems: "center", pointerEvents: "box-none" },
  more: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.sm,
    minHeight: 44,
    paddingHorizontal: Spacing.lg,
    borderRadius: Radius.pill,
    backgroundColor: Colors.bg.card2,
    ...Borders.chip,
  },
  moreText: { ...Typography.styles.secondary, color: Colors.text.primary },
});
