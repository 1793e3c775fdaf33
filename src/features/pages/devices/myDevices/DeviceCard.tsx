/*
 * Draws one of the user's devices as a row with two separate touch targets: the wide part opens
 * the device, the cog manages its roles. The card keeps no state; the parent passes the link, the
 * active flag and both callbacks. Name, icon and kind of connection are worked out from the device
 * and its adapter at each render. A reason in unavailable takes the place of the link label and is
 * also written out below the id.
 */
import { StyleSheet, View } from "react-native";
import { getAdapter } from "@/features/nights/deviceCore/registry";
import { iconOfAdapter } from "@/features/nights/deviceKit/deviceIcon";
import { type DeviceRole, PRIMARY_ROLES, type UserDevice } from "@/features/nights/devices/types";
import { AppText, Colors, h5Styles, Pressable, Radius, Spacing, Typography } from "@/ui";
import { BedDouble, HeartPulse, MoonStar, Settings } from "@/ui/lineIcons";
import { type DeviceLink, deviceName, shortDeviceId } from "./deviceLink";
import { LinkLabel } from "./LinkLabel";

/**
 * Further primary roles are left out of the card without a hint.
 */
const MOST_MARKERS = 2;
/**
 * Not each role needs an entry: one without is drawn under its own key, with the moon.
 */
const MARKERS: { [R in DeviceRole]?: { label: string; Icon: typeof MoonStar } } = {
  primary_sleep: { label: "主睡眠", Icon: MoonStar },
  primary_vitals: { label: "主体征", Icon: HeartPulse },
  primary_presence: { label: "在床监测", Icon: BedDouble },
};

function RoleMarkers({ roles }: Pick<UserDevice, "roles">) {
  // Filtering the fixed list instead of the device's own gives the markers the same order on each
  // card, drops roles that aren't primary, and shows a role once even if the device lists it
  // twice.
  const shown = PRIMARY_ROLES.filter((role) => roles.includes(role)).slice(0, MOST_MARKERS);
  // Without this an empty row would still take up its top margin.
  if (shown.length === 0) return null;
  return (
    <View style={styles.markers}>
      {shown.map((role) => {
        const { label, Icon } = MARKERS[role] ?? { label: role, Icon: MoonStar };
        return (
          <View key={role} style={styles.marker}>
            <Icon size={12} color={Colors.brand.primaryLight} />
            <AppText style={styles.markerText}>{label}</AppText>
          </View>
        );
      })}
    </View>
  );
}

interface Props {
  device: UserDevice;
  isActive: boolean;
  link: DeviceLink;
  /** Why the device can't be opened on this phone. */
  unavailable: string | null;
  /**
   * Also called while unavailable is set, as the card stays pressable: the caller decides what
   * opening means then.
   */
  onOpen: () => void;
  onManage: () => void;
}

export function DeviceCard({ device, isActive, link, unavailable, onOpen, onManage }: Props) {
  const name = deviceName(device);
  // The kind of connection comes from the registry, not from the stored device. If no adapter is
  // found for the id, the card reads as a Bluetooth device.
  const isCloud = getAdapter(device.adapterId)?.connectionType === "cloud";
  const Icon = iconOfAdapter(device.adapterId);
  return (
    <View style={[styles.card, isActive && styles.active]}>
      {isActive ? <View style={styles.accent} /> : null}
      <Pressable
        role="button"
        aria-label={`打开${name}详情`}
        onPress={onOpen}
        style={({ pressed }) => [styles.main, pressed && h5Styles.pressed]}
      >
        <View style={[h5Styles.iconMark, !isActive && styles.quietMark]}>
          <Icon size={18} strokeWidth={1.7} color={isActive ? Colors.brand.primaryLight : Colors.text.secondary} />
        </View>
        <View style={styles.texts}>
          <View style={styles.titleRow}>
            <AppText style={[h5Styles.hubTitle, styles.name]}>{name}</AppText>
            {unavailable ? <AppText style={styles.muted}>不可用</AppText> : <LinkLabel link={link} />}
          </View>
          <View style={styles.meta}>
            <AppText style={styles.muted}>{isCloud ? "云端设备" : "蓝牙设备"} · </AppText>
            <AppText numberOfLines={1} style={[styles.muted, styles.id]}>
              {shortDeviceId(device.deviceId)}
            </AppText>
          </View>
          {unavailable ? <AppText style={styles.muted}>{unavailable}</AppText> : null}
          <RoleMarkers roles={device.roles} />
        </View>
      </Pressable>
      <Pressable
        role="button"
        aria-label={`管理${name}角色`}
        onPress={onManage}
        style={({ pressed }) => [styles.manage, pressed && h5Styles.pressed]}
      >
        <Settings size={18} strokeWidth={1.7} color={Colors.text.muted} />
      </Pressable>
    </View>
  );
}

/**
 * Both sides of the cog's button, in points. Its icon is only 18 wide, so 13 are left free on each
 * side of it.
 */
const TOUCH = 44;
/** The tint of the device in use reaches so far beyond the texts, which stay in line with those above. */
const OVERHANG = 12;
/**
 * Set after the spread text styles below, so that these families replace the ones that come with
 * them.
 */
const { body, bodyMedium } = Typography.fontFamily;

/**
 * In card the negative margin and the padding cancel out: the tint grows by 12 on each side while
 * the texts stay put. The cog's button takes the right padding back and ends at the card's edge,
 * so its icon ends 13 from there, nearly in line with the texts' margin of 12. minWidth 0 in main
 * and texts lets a long name or id shrink instead of pushing the cog out, and the accent is
 * absolute, so becoming active moves nothing.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: "row",
    alignItems: "flex-start",
    overflow: "hidden",
    marginHorizontal: -OVERHANG,
    paddingHorizontal: OVERHANG,
    borderRadius: Radius.card,
  },
  active: { backgroundColor: Colors.brand.primaryGlow },
  accent: { position: "absolute", top: 14, bottom: 14, left: 0, width: 3, backgroundColor: Colors.brand.primaryLight },
  main: { flex: 1, minWidth: 0, flexDirection: "row", gap: 12, paddingVertical: 12 },
  quietMark: { backgroundColor: Colors.bg.card2 },
  texts: { flex: 1, minWidth: 0, gap: Spacing.xs },
  titleRow: { flexDirection: "row", alignItems: "center", gap: Spacing.xs },
  name: { flexShrink: 1 },
  meta: { flexDirection: "row" },
  muted: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.muted },
  id: { flexShrink: 1, fontVariant: ["tabular-nums"] },
  markers: { flexDirection: "row", flexWrap: "wrap", gap: 6, marginTop: Spacing.xs },
  marker: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.xs,
    paddingVertical: 3,
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.tag,
    backgroundColor: Colors.brand.primaryGlow,
  },
  markerText: { ...Typography.styles.caption, fontFamily: bodyMedium, color: Colors.brand.primaryLight },
  manage: { width: TOUCH, height: TOUCH, marginRight: -OVERHANG, alignItems: "center", justifyContent: "center" },
});
