/*
 * Puts the devices tab together: it reads the devices through `useMyDevices` and shows a busy row,
 * an empty state or the list. The role sheet is mounted beside the scroll view in all three cases.
 * Managing a device only stores its reference, and the sheet gets the matching entry of the
 * current list. Adding, opening and manual entry lead to other pages.
 */
import { useState } from "react";
import { ScrollView, StyleSheet } from "react-native";
import { openNightEntry } from "@/features/mind/cbti/openNightEntry";
import type { DeviceRef, UserDevice } from "@/features/nights/devices/types";
import { alert } from "@/platform/alert";
import {
  BusyRow,
  Colors,
  EmptyState,
  H5HubRow,
  H5TabHeader,
  h5Styles,
  openPage,
  type PageProps,
  Pressable,
  Spacing,
} from "@/ui";
import { Plus } from "@/ui/lineIcons";
import { pairingTypes, reachableDevices } from "../pairing/pairingKinds";
import { DeviceList } from "./DeviceList";
import { deviceName, isSameDevice } from "./deviceLink";
import { RoleSheet } from "./RoleSheet";
import { useMyDevices } from "./useMyDevices";

const addDevice = () => openPage("deviceControl", { intent: { mode: "scan" } });
const enterNight = () => openNightEntry();

/**
 * A device with a reason against it gets an alert that explains it and doesn't leave the page.
 */
function openDevice(device: UserDevice, unavailable: string | null): void {
  const { adapterId, deviceId } = device;
  if (unavailable) {
    const comfort = "设备不会从「我的设备」里消失，换回支持的机型或解除锁定后即可继续连接。";
    alert(deviceName(device), `${unavailable}。\n\n${comfort}`);
  } else {
    // The time serves as request id, so opening the same device again later makes a new request.
    openPage("deviceControl", { intent: { mode: "device", adapterId, deviceId, requestId: Date.now() } });
  }
}

/** Nights can be kept without any device, and some builds reach none. */
function NoDevices({ canAdd }: { canAdd: boolean }) {
  return canAdd ? (
    <EmptyState
      icon="moon"
      title="还没有添加设备"
      subtitle={`连接${reachableDevices()}，让睡眠数据自动同步`}
      actionLabel="添加设备"
      onAction={addDevice}
      secondaryLabel="没有设备，手动录入睡眠"
      onSecondary={enterNight}
    />
  ) : (
    <EmptyState
      icon="moon"
      title="还没有添加设备"
      subtitle="没有设备也能记录每晚的睡眠"
      actionLabel="录入睡眠"
      onAction={enterNight}
    />
  );
}

/** The tab of the user's devices. */
export default function MyDevicesScreen({ visible }: PageProps<"devices">) {
  const known = useMyDevices(visible);
  // Keeps a reference and not the device itself, whose roles would go stale in the open sheet once
  // they change.
  const [managed, setManaged] = useState<{ device: DeviceRef | null; opening: number }>({ device: null, opening: 0 });
  // Worked out once when the page mounts, and then kept.
  const [canAdd] = useState(() => pairingTypes().length > 0);
  // `lock` is undefined until it has been read, and the page stays busy until then. Null is an
  // answer too: nothing is locked.
  const { devices, lock } = known;
  // When the wanted device leaves the list, the lookup below finds nothing and the sheet closes by
  // itself.
  const { device: wanted, opening } = managed;
  // Only an opening raises the count: open gives 1, close keeps 1, the next open gives 2. If
  // closing raised it too, the sheet's content would be reset while it is still sinking.
  const manage = (device: DeviceRef | null) =>
    setManaged((current) => ({ device, opening: current.opening + Number(device !== null) }));

  return (
    <>
      <ScrollView contentContainerStyle={styles.content} showsVerticalScrollIndicator={false}>
        <H5TabHeader
          eyebrow="DEVICE HUB"
          title="设备"
          isIcon
          trailing={
            canAdd ? (
              <Pressable
                role="button"
                aria-label="添加设备"
                onPress={addDevice}
                style={({ pressed }) => [styles.add, pressed && h5Styles.pressed]}
              >
                <Plus size={20} color={Colors.text.primary} />
              </Pressable>
            ) : null
          }
        />
        {lock === undefined ? (
          <BusyRow text="正在读取设备…" />
        ) : devices.length === 0 ? (
          <NoDevices canAdd={canAdd} />
        ) : (
          <>
            <DeviceList known={known} onOpen={openDevice} onManage={manage} />
            {canAdd ? (
              <H5HubRow
                Icon={Plus}
                title="添加新设备"
                caption={`扫描并配对${reachableDevices()}`}
                onPress={addDevice}
              />
            ) : null}
          </>
        )}
      </ScrollView>
      <RoleSheet
        device={(wanted && devices.find((device) => isSameDevice(device, wanted))) ?? null}
        devices={devices}
        opening={opening}
        onClose={() => manage(null)}
      />
    </>
  );
}

const styles = StyleSheet.create({
  content: { padding: Spacing.lg, gap: Spacing.xl },
  add: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 22,
    backgroundColor: Colors.bg.card2,
  },
});
