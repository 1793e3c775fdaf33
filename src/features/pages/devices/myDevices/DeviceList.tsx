/*
 * Lays out the devices page once there are devices: the count with a summary sentence, a tile each
 * for the sleep and vitals roles, and a card for each device. It holds no state and derives
 * everything from `known` on each render. Each device is first paired with its link and any reason
 * it can't be opened, and these rows feed both the summary and the cards. Presses leave through
 * `onOpen` and `onManage`.
 */
import { StyleSheet, View } from "react-native";
import type { UserDevice } from "@/features/nights/devices/types";
import { deliversNights } from "@/features/nights/devices/userDevices";
import { AppText, Colors, H5SectionHeader, h5Styles, Spacing, useStackedLayout } from "@/ui";
import { HeartPulse, MoonStar } from "@/ui/lineIcons";
import { DeviceCard } from "./DeviceCard";
import {
  deviceName,
  isSameDevice,
  resolveDeviceLink,
  summarizeLinks,
  supportsVitals,
  unavailableReason,
} from "./deviceLink";
import { RoleOverview } from "./RoleOverview";
import type { MyDevices } from "./useMyDevices";

interface Props {
  known: MyDevices;
  onOpen: (device: UserDevice, unavailable: string | null) => void;
  onManage: (device: UserDevice) => void;
}

/** One sentence, of which only the good news is in colour. */
function Summary({ text, isLive }: ReturnType<typeof summarizeLinks>) {
  if (!isLive) return <AppText style={[h5Styles.longLead, styles.quiet]}>{text}</AppText>;
  // Splits at the last space because a device name may hold spaces too: "My ring 已连接" gives "My
  // ring" and a coloured " 已连接", which keeps its space.
  const end = text.lastIndexOf(" ");
  return (
    <AppText style={h5Styles.longLead}>
      {text.slice(0, end)}
      <AppText style={styles.live}>{text.slice(end)}</AppText>
    </AppText>
  );
}

/** Whether something is connected, where the nights come from, and then each device. */
export function DeviceList({ known, onOpen, onManage }: Props) {
  const { devices, active, coming, online, lock = null, bringsNights } = known;
  const isStacked = useStackedLayout();
  const rows = devices.map((device) => {
    const unavailable = unavailableReason(device, lock);
    // A device that can't be opened gets no link at all, so the summary can't name it as connected
    // or offline.
    return { device, unavailable, link: unavailable ? null : resolveDeviceLink(device, active, online) };
  });
  const isActive = (device: UserDevice) => active !== null && isSameDevice(device, active);
  const inUse = rows.filter(({ device }) => isActive(device));
  // The device in use goes first, so it is the one named when several are live. It then occurs
  // twice, which does no harm as the summary only takes the first match.
  const summary = summarizeLinks([...inUse, ...rows], coming);
  const sleepHolder = devices.find(({ roles }) => roles.includes("primary_sleep"));
  const vitalsHolder = devices.find(({ roles }) => roles.includes("primary_vitals"));
  // The wider statement wins: if no device brings nights, the holder's own limits aren't
  // mentioned.
  const sleepHint = !bringsNights
    ? "现有设备不会自动同步整夜睡眠"
    : sleepHolder && !deliversNights(sleepHolder)
      ? "不记录整夜睡眠，会采用其他设备的"
      : "睡眠分期与时长优先来源";
  // With no holder yet, the tile opens the first device, where the role can be given.
  const forSleep = sleepHolder ?? devices[0];
  // Stays undefined when no device measures vitals, which disables the tile.
  const forVitals = vitalsHolder ?? devices.find(supportsVitals);

  return (
    <>
      <View>
        <AppText style={h5Styles.kicker}>{`${devices.length} 台设备`}</AppText>
        <Summary {...summary} />
      </View>
      <View style={isStacked ? styles.tilesStacked : styles.tiles}>
        <RoleOverview
          Icon={MoonStar}
          title="主睡眠设备"
          value={sleepHolder ? deviceName(sleepHolder) : "未设置"}
          hint={sleepHint}
          onPress={forSleep && (() => onManage(forSleep))}
        />
        <RoleOverview
          Icon={HeartPulse}
          title="主体征设备"
          value={vitalsHolder ? deviceName(vitalsHolder) : "未设置"}
          hint="心率、血氧等体征优先来源"
          onPress={forVitals && (() => onManage(forVitals))}
        />
      </View>
      <View>
        <H5SectionHeader title="已配对设备" />
        <View style={styles.cards}>
          {rows.map(({ device, link, unavailable }) => (
            <DeviceCard
              key={`${device.adapterId}:${device.deviceId}`}
              device={device}
              isActive={isActive(device)}
              link={link}
              unavailable={unavailable}
              onOpen={() => onOpen(device, unavailable)}
              onManage={() => onManage(device)}
            />
          ))}
        </View>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  quiet: { color: Colors.text.muted },
  live: { color: Colors.semantic.success },
  tiles: { flexDirection: "row", gap: Spacing.lg },
  tilesStacked: { gap: Spacing.lg },
  cards: { gap: Spacing.xs },
});
