/*
 * Draws one row with the user's avatar first, the classmates after it, and the class caption with
 * its online count pushed to the right end. The user is turned into a mate object too, so both
 * kinds go through the same avatar component, which picks ring, dimming and name colour from
 * presence. The activity picks the motion: breathing scales the ring, a lamp lets a moon rise.
 * Both motions are timings handed to the shared loop hook.
 */
import { Animated, Easing, StyleSheet, View } from "react-native";
import { AppText, Colors, Spacing, Typography, UserAvatar } from "@/ui";
import { Moon } from "@/ui/lineIcons";
import type { RailClassmate } from "./rail";
import { useLoop } from "./useLoop";

/**
 * Outer size of the ring. Its border of 1 on both sides leaves 40, and the avatar of 42 - 4 = 38
 * stands in that with 1 free all round.
 */
const SIZE = 42;
const BREATH_MS = 2000;
const [LAMP_IN_MS, LAMP_OUT_MS] = [600, 1400];

/**
 * One timing step on the native driver, which can move opacity and transforms but not layout
 * values such as width or top.
 */
const ease = (value: Animated.Value, toValue: number, duration: number, easing = Easing.inOut(Easing.ease)) =>
  Animated.timing(value, { toValue, duration, easing, useNativeDriver: true });

/** A small moon that rises from whoever is thought of. */
function FloatingMoon() {
  // Fades in within 600 ms and out within 1400 ms. It ends at the 0 it began with, so a new round
  // starts without a jump.
  const opacity = useLoop(true, 0, (value) =>
    Animated.sequence([ease(value, 1, LAMP_IN_MS), ease(value, 0, LAMP_OUT_MS)]),
  );
  // Takes 600 + 1400 = 2000 ms, as long as both fades together, so the moon reaches -14 just as it
  // has become invisible. Change the two lengths together, or the way back down to 4 would show.
  const rise = useLoop(true, 4, (value) => ease(value, -14, LAMP_IN_MS + LAMP_OUT_MS, Easing.out(Easing.ease)));
  return (
    <Animated.View aria-hidden style={[styles.moon, { opacity, transform: [{ translateY: rise }] }]}>
      <Moon size={14} color={Colors.brand.icon.lavender} fill={Colors.brand.icon.lavender} />
    </Animated.View>
  );
}

function RailAvatar({ mate, isYou = false }: { mate: RailClassmate; isYou?: boolean }) {
  // A mate without the flag counts as present. The user's own object carries none and so is not
  // dimmed.
  const { alias, avatar, avatarUri, here = true, activity } = mate;
  // One breath is 2000 ms out to 1.12 and 2000 ms back to 1, the resting size.
  const scale = useLoop(activity === "breathing", 1, (value) =>
    Animated.sequence([ease(value, 1.12, BREATH_MS), ease(value, 1, BREATH_MS)]),
  );
  // Being the user outranks being present. For an absent classmate this is false, which a style
  // array ignores, so the plain border remains.
  const mark = isYou ? styles.you : here && styles.here;
  return (
    <View style={[styles.mate, !here && styles.away]}>
      <Animated.View style={[styles.ring, mark, { transform: [{ scale }] }]}>
        <UserAvatar avatar={avatar || "🐰"} avatarUri={avatarUri} size={SIZE - 4} />
      </Animated.View>
      {activity === "lamp" ? <FloatingMoon /> : null}
      <AppText numberOfLines={1} style={[styles.name, isYou ? styles.yourName : here && styles.hereName]}>
        {alias || "你"}
      </AppText>
    </View>
  );
}

interface Props {
  /** An emoji. */
  youAvatar?: string;
  youAvatarUri?: string;
  classmates: readonly RailClassmate[];
  /**
   * Shown as given and not counted from the classmates, so it may differ from the number of
   * avatars.
   */
  onlineCount: number;
}

/** Who sits in class. */
export const ClassmateRail = ({ youAvatar = "🐰", youAvatarUri, classmates, onlineCount }: Props) => (
  <View style={styles.rail}>
    <RailAvatar isYou mate={{ id: "you", alias: "你", avatar: youAvatar, avatarUri: youAvatarUri }} />
    {classmates.map((mate) => (
      <RailAvatar key={mate.id} mate={mate} />
    ))}
    <View style={styles.head}>
      <AppText style={styles.caption}>Velmo班 · 同班同学</AppText>
      <View style={styles.online}>
        <View style={styles.dot} />
        <AppText style={styles.count}>{`${onlineCount} 人在线`}</AppText>
      </View>
    </View>
  </View>
);

const { success, successGlow } = Colors.semantic;
const { secondary, secondaryGlow } = Colors.brand;

const styles = StyleSheet.create({
  rail: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  head: { flex: 1, minWidth: 0, alignItems: "flex-end", gap: 2 },
  caption: { ...Typography.styles.caption, color: Colors.text.muted, textAlign: "right" },
  online: { flexDirection: "row", alignItems: "center", gap: Spacing.xs },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: success },
  count: { ...Typography.styles.caption, color: success },
  mate: { width: 60, alignItems: "center", gap: 2 },
  away: { opacity: 0.34 },
  ring: {
    width: SIZE,
    height: SIZE,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1,
    borderColor: Colors.border,
    borderRadius: SIZE / 2,
  },
  you: { borderColor: secondary, backgroundColor: secondaryGlow },
  here: { borderColor: success, backgroundColor: successGlow },
  moon: { position: "absolute", top: -4, right: 2 },
  name: { ...Typography.styles.caption, color: Colors.text.muted },
  yourName: { fontWeight: "600" },
  hereName: { color: Colors.text.secondary },
});
