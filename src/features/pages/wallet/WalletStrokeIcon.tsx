/*
 * Translates the wallet's icon names into line icons and draws them in a box of fixed size. The
 * lookup is exported on its own for callers that draw the icon themselves.
 */
import { StyleSheet, View } from "react-native";
import { Colors, type KitIcon } from "@/ui";
import {
  BookOpen,
  ClipboardList,
  CloudMoon,
  Heart,
  MessageCircle,
  Moon,
  ShoppingBag,
  Sparkles,
  Star,
  StickyNote,
  Sun,
  Trophy,
  UserPlus,
  Volume2,
  Watch,
  Wind,
} from "@/ui/lineIcons";

const WALLET_LINE_ICONS: Readonly<Record<string, KitIcon>> = {
  list: ClipboardList,
  shop: ShoppingBag,
  follow: UserPlus,
  sparkles: Sparkles,
  trophy: Trophy,
  sun: Sun,
  moon: Moon,
  sound: Volume2,
  meditation: Wind,
  dream_recorder: BookOpen,
  dream_standin: MessageCircle,
  device_ring: Watch,
  like: Heart,
  comment: MessageCircle,
  heart: Heart,
  note: StickyNote,
  deepsleep: CloudMoon,
  star: Star,
};

/**
 * A name missing from the table gets the sparkles, so a mistyped key shows up as a wrong icon and
 * not as an error.
 */
export const getWalletLineIcon = (key: string): KitIcon => WALLET_LINE_ICONS[key] ?? Sparkles;

interface Props {
  name: string;
  size?: number;
  dimmed?: boolean;
  large?: boolean;
}

/**
 * The large form overrides size: with size 15 it still draws at 24. The icon is hidden from screen
 * readers, so the text beside it has to carry the meaning.
 */
export function WalletStrokeIcon({ name, size = 19, dimmed, large }: Props) {
  const Icon = getWalletLineIcon(name);
  return (
    <View aria-hidden style={[styles.box, large && styles.large]}>
      <Icon
        size={large ? 24 : size}
        color={dimmed ? Colors.text.muted : Colors.brand.primaryLight}
        strokeWidth={dimmed ? 1.7 : 2}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { width: 32, height: 32, alignItems: "center", justifyContent: "center" },
  large: { width: 40, height: 40, marginBottom: 4 },
});
