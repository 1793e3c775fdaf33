/*
 * Opens a small card of short-cuts near the point where Velmo floats. The rows are built first,
 * because their number gives the estimated height from which the card is placed. Once the real
 * height is measured, the position is corrected to keep the card between the notch and the bottom
 * inset. Pressing a row runs its action and closes the menu.
 */
import { ScrollView, StyleSheet, useWindowDimensions, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { FORCED_WAKE_COST, getForcedWakeDurationMinutes } from "@/features/mind/velmo/persona/forcedWake";
import {
  AppModal,
  AppText,
  Borders,
  Colors,
  EnergyGlyph,
  getLineIcon,
  type PageProps,
  Pressable,
  Radius,
  Shade,
  Spacing,
  Typography,
  useLive,
} from "@/ui";
import { useMeasured } from "@/ui/sheetHooks";
import { isWakeOffered, PET_ACTIONS, type PetAction } from "../ways";

interface Item {
  /**
   * Picks the action in PET_ACTIONS and is also the React key, so it must be unique within the
   * menu.
   */
  id: PetAction;
  label: string;
  icon: string;
  /** The price, in energy. */
  cost?: number;
  hint: string;
}

/**
 * Starts with a separator because it follows the price on the same line. The duration is read
 * once, when the module loads.
 */
const WAKE_HINT = ` · ${getForcedWakeDurationMinutes()} 分钟 · 或摇一摇`;
const WIDTH = 240;
/**
 * Serves as the minimum height of a row and as the basis of the estimate in menuPlace, so the two
 * stay in step.
 */
const ROW = 56;
const MARGIN = 12;
const HIGHEST = 72;

/** What Velmo invites to comes first: a slow hand holds her where others tap. */
function itemsFor(isWakeable: boolean, invitation: string | undefined): Item[] {
  // Rows that don't apply become false and are filtered out below. Only undefined drops the
  // invitation; an empty text would still give a row.
  const items: (Item | false)[] = [
    invitation !== undefined && { id: "invited", label: "现在去", icon: "star", hint: invitation },
    isWakeable && { id: "wake", label: "轻轻唤醒", icon: "star", cost: FORCED_WAKE_COST, hint: WAKE_HINT },
    { id: "chat", label: "聊天", icon: "comment", hint: "半屏快聊" },
    { id: "dream", label: "记梦", icon: "dream_recorder", hint: "生成插画 · 可发朋友圈" },
    { id: "note", label: "留言", icon: "note", hint: "给Velmo留言" },
    { id: "moments", label: "发朋友圈", icon: "moments", hint: "zu社区" },
    { id: "soundSleep", label: "声音助眠", icon: "sleep_sound", hint: "白噪音伴睡" },
  ];
  return items.filter((item) => item !== false);
}

/** Above a Velmo who floats low, else beside her; `tall` is the card's own height, when it is known. */
export function menuPlace(at: { x: number; y: number }, window: { width: number; height: number }, count: number) {
  // An estimate from the number of rows: five give 5 * 56 + 40 = 320.
  const tall = count * ROW + 40;
  const isLow = at.y > 0.55 * window.height;
  // For a window of 390 by 844, five rows and a point at (370, 600), the point is low, since 600 >
  // 464.2. Left is min(250, 138) = 138 and top is 600 - 320 - 16 = 264. At y = 300 the card is
  // centred on the point instead, with its top at 140.
  return {
    left: Math.max(MARGIN, Math.min(at.x - WIDTH / 2, window.width - WIDTH - MARGIN)),
    top: Math.max(HIGHEST, isLow ? at.y - tall - 16 : at.y - tall / 2),
  };
}

function MenuRow({ item: { id, label, icon, cost, hint }, onClose }: { item: Item; onClose: () => void }) {
  const Icon = getLineIcon(icon);
  return (
    <Pressable
      role="button"
      aria-label={`${label}，${cost ? `${cost} 能量` : ""}${hint}`}
      onPress={() => {
        // The action runs before the menu closes, so a page it opens is requested while the menu
        // is still there.
        PET_ACTIONS[id]();
        onClose();
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <View style={styles.chip}>
        <Icon size={18} color={Colors.brand.primaryLight} />
      </View>
      <View style={styles.words}>
        <AppText style={styles.label}>{label}</AppText>
        <AppText style={styles.hint}>
          {cost ? (
            <>
              {cost}
              <EnergyGlyph size={12} />
            </>
          ) : null}
          {hint}
        </AppText>
      </View>
    </Pressable>
  );
}

/** Velmo's short-cuts, beside her. */
export default function PetQuickMenu({ visible, onClose, x, y, invitation }: PageProps<"petMenu">) {
  const window = useWindowDimensions();
  const { top: notch, bottom } = useSafeAreaInsets();
  // Zero until the first layout. Until then the estimated place counts, unless it lies below the
  // floor.
  const [height, onLayout] = useMeasured(0);
  // Waking can become possible or impossible while the menu is open; the row then comes or goes,
  // and the card is placed again for the new count.
  const items = itemsFor(useLive(isWakeOffered), invitation);
  const { left, top } = menuPlace({ x, y }, window, items.length);
  // The lowest line the card may reach. With a height of 844 and a bottom inset of 34 it is 798,
  // so a card measured at 600 starts no lower than 198. If the card is too tall for the space, the
  // upper limit wins and the rows scroll.
  const floor = window.height - bottom - MARGIN;
  return (
    <AppModal visible={visible} transparent animationType="fade" onRequestClose={onClose} aria-label="Velmo在这里">
      <Shade color="rgba(0,0,0,0.35)" onPress={onClose} />
      <View
        onAccessibilityEscape={onClose}
        onLayout={onLayout}
        // Large print makes the card taller than its rows were counted.
        style={[styles.card, { left, top: Math.max(notch + MARGIN, Math.min(top, floor - height)) }]}
      >
        <ScrollView
          style={{ maxHeight: floor - notch - MARGIN }}
          keyboardShouldPersistTaps="handled"
          showsVerticalScrollIndicator={false}
        >
          <AppText style={styles.title}>Velmo在这里</AppText>
          {items.map((item) => (
            <MenuRow key={item.id} item={item} onClose={onClose} />
          ))}
        </ScrollView>
      </View>
    </AppModal>
  );
}

/**
 * Rows have a minimum height, not a fixed one, so large print can stretch them; the words take the
 * width left beside the icon.
 */
const styles = StyleSheet.create({
  card: {
    position: "absolute",
    width: WIDTH,
    paddingHorizontal: Spacing.sm,
    paddingBottom: Spacing.sm,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card2,
    ...Borders.cardAccent,
  },
  title: { ...Typography.styles.caption, paddingVertical: Spacing.sm, textAlign: "center", color: Colors.text.muted },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    minHeight: ROW,
    paddingHorizontal: Spacing.sm,
    paddingVertical: Spacing.xs,
    borderRadius: Radius.input,
  },
  pressed: { backgroundColor: Colors.brand.primaryGlow },
  chip: {
    width: 32,
    height: 32,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 16,
    backgroundColor: Colors.brand.primaryGlow,
  },
  words: { flex: 1 },
  label: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  hint: { ...Typography.styles.caption, color: Colors.text.secondary },
});
