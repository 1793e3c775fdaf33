/*
 * Draws a round avatar with an optional gender mark on its corner. The address is resolved first
 * and handed to Picture, which shows the photo or falls back to the child it was given: a drawn
 * star for the default avatar, an emoji for any other. Whether the photo failed is state inside
 * Picture, so the avatar itself holds none.
 */
import { type ReactNode, useState } from "react";
import { Image, type ImageStyle, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { DrawnEmoji } from "./DrawnEmoji";
import type { KitIcon } from "./h5";
import { StarPerson } from "./icons/avatarDrawings";
import { Mars, Transgender, Venus } from "./lineIcons";
import { resolveMediaUrl } from "./mediaUrl";
import { Borders, Colors } from "./theme";

const BADGES: Record<string, { Symbol: KitIcon; color: string } | undefined> = {
  female: { Symbol: Venus, color: "#F472B6" },
  male: { Symbol: Mars, color: "#60A5FA" },
  non_binary: { Symbol: Transgender, color: "#A78BFA" },
};

/** What a profile has before its user has chosen anything. */
const NO_CHOICE = "🌟";

interface Props {
  avatar?: string;
  avatarUri?: string | null;
  gender?: string;
  size?: number;
  style?: StyleProp<ViewStyle>;
}

/** A new address gets a new chance by its key. */
function Picture({ address, style, children }: { address?: string; style: ImageStyle; children: ReactNode }) {
  const [failed, setFailed] = useState(false);
  // Without an address no request is made. After a failed load the error handler sets the state,
  // and the next render lands here too.
  if (!address || failed) return children;
  return <Image source={{ uri: address }} style={style} onError={() => setFailed(true)} />;
}

/** The photo, or the emoji while there is none that loads. */
export function UserAvatar({ avatar = NO_CHOICE, avatarUri, gender = "secret", size = 44, style }: Props) {
  const address = resolveMediaUrl(avatarUri);
  // The default gender has no entry, and neither has an unknown one, so the lookup gives undefined
  // and no mark is drawn.
  const badge = BADGES[gender];
  // About a third of the avatar, but at least 14 so that the symbol stays readable: size 100 gives
  // 32, while size 30 would give 10 and gets 14.
  const badgeSize = Math.max(14, Math.round(size * 0.32));
  const round = { width: size, height: size, borderRadius: size / 2 };
  return (
    <View style={[{ width: size, height: size }, style]}>
      <View style={[styles.circle, round]}>
        <Picture key={address} address={address} style={round}>
          {avatar === NO_CHOICE ? <StarPerson size={size * 0.56} /> : <DrawnEmoji emoji={avatar} size={size * 0.45} />}
        </Picture>
      </View>
      {badge ? (
        <View
          style={[
            styles.badge,
            { width: badgeSize, height: badgeSize, borderRadius: badgeSize / 2, backgroundColor: badge.color },
          ]}
        >
          <badge.Symbol size={badgeSize * 0.7} color="#FFFFFF" strokeWidth={2.2} />
        </View>
      ) : null}
    </View>
  );
}

/**
 * The circle clips its content to the round shape. The badge hangs 2 beyond the edge, so it has to
 * be the circle's sibling: inside it would be cut off.
 */
const styles = StyleSheet.create({
  circle: {
    alignItems: "center",
    justifyContent: "center",
    overflow: "hidden",
    ...Borders.cardAccent,
    backgroundColor: Colors.bg.card3,
  },
  badge: {
    position: "absolute",
    right: -2,
    bottom: -2,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1,
    borderColor: Colors.bg.deep,
  },
});
