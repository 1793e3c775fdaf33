/*
 * Shows a bottom sheet in which a device's roles are given, moved or dropped and the device itself
 * can be removed. `RoleSheet` keeps the last device on show while it closes and hands it to
 * `Roles` and `RemoveRow`. Role changes are sent off without waiting, and the sheet shows the
 * outcome when new `devices` come in from the parent. Removal is awaited: success closes the
 * sheet, failure leaves it open with an alert.
 */
import { type ReactNode, useState } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { readableFailure } from "@/features/nights/deviceCore/contract/failures";
import { removeSavedDevice } from "@/features/nights/deviceCore/links/savedDevices";
import { iconOfAdapter } from "@/features/nights/deviceKit/deviceIcon";
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import type { UserDevice } from "@/features/nights/devices/types";
import { clearDeviceRole, setDeviceRole, setPrimaryDevice } from "@/features/nights/devices/userDevices";
import { alert } from "@/platform/alert";
import {
  AppSheet,
  AppText,
  Button,
  Colors,
  H5HubRow,
  h5Styles,
  type KitIcon,
  Pressable,
  Spacing,
  Typography,
  useStackedLayout,
} from "@/ui";
import { BedDouble, Check, ChevronRight, HeartPulse, MoonStar, Trash2 } from "@/ui/lineIcons";
import { fetchMainNight } from "../nightSync";
import { askToRemove } from "../removalQuestion";
import { deviceName, isSameDevice, shortDeviceId, supportsVitals } from "./deviceLink";

interface RoleActionProps {
  Icon: KitIcon;
  title: string;
  caption: string;
  /**
   * Marks the role as current with a check beside the title. It doesn't disable the button.
   */
  isHeld: boolean;
  /**
   * Is read out together with the title, as in "主体征设备，取消", since the word alone wouldn't tell
   * which role it acts on.
   */
  label: string;
  /**
   * Absent for a role that is shown but can't be changed here, which disables the button.
   */
  onPress?: () => void;
}

function RoleAction({ Icon, title, caption, isHeld, label, onPress }: RoleActionProps) {
  const isStacked = useStackedLayout();
  return (
    <View style={[styles.role, isStacked ? styles.roleStacked : styles.roleBeside]}>
      <View style={[styles.roleTexts, !isStacked && styles.grows]}>
        <View style={styles.roleTitle}>
          <Icon size={17} strokeWidth={1.7} color={Colors.brand.primaryLight} />
          <AppText style={h5Styles.hubTitle}>{title}</AppText>
          {isHeld ? (
            <View style={styles.held}>
              <Check size={13} strokeWidth={2.2} color={Colors.semantic.success} />
              <AppText style={styles.heldText}>当前</AppText>
            </View>
          ) : null}
        </View>
        <AppText style={h5Styles.hubCaption}>{caption}</AppText>
      </View>
      <Button
        size="sm"
        variant="secondary"
        label={label}
        accessibilityLabel={`${title}，${label}`}
        disabled={!onPress}
        onPress={onPress}
      />
    </View>
  );
}

interface Props {
  device: UserDevice;
  devices: readonly UserDevice[];
  onClose: () => void;
}

/** A role that can't be stored stays as it was, and is shown so. */
const change = (work: Promise<unknown>) => void work.catch(() => undefined);
/**
 * Fetches the main night only after the new primary device is stored, so that the fetch already
 * goes by the new choice. If storing fails, the fetch is skipped.
 */
const makeMain = ({ adapterId, deviceId }: UserDevice) =>
  change(setPrimaryDevice(adapterId, deviceId).then(fetchMainNight));

function Roles({ device, devices }: Props): ReactNode {
  // Starts closed at each opening of the sheet, because the parent gives this component a new key
  // each time.
  const [isChoosing, setChoosing] = useState(false);
  const { adapterId, deviceId, roles } = device;
  // Compared by normalized identity, so the same device written in another way isn't offered as
  // its own replacement.
  const others = devices.filter((other) => !isSameDevice(other, device));
  const isSleep = roles.includes("primary_sleep");
  // Unlike the sleep role, this one can simply be dropped: the button clears the role when it is
  // held and sets it when it isn't.
  const isVitals = roles.includes("primary_vitals");
  // Decides what the sleep button does. Without the role it makes this device the main one, with
  // the role and other devices it opens the choice below, and with the role on the only device it
  // is disabled and a hint explains why.
  const isOnly = others.length === 0;
  return (
    <>
      <RoleAction
        Icon={MoonStar}
        title="主睡眠设备"
        caption={isSleep ? "当夜优先采用这台设备的睡眠分期与时长" : "设为睡眠分期与时长的优先数据来源"}
        isHeld={isSleep}
        label={isSleep ? (isOnly ? "唯一设备" : "更换") : "设为主设备"}
        onPress={isSleep ? (isOnly ? undefined : () => setChoosing(true)) : () => makeMain(device)}
      />
      {isSleep && isOnly ? <AppText style={styles.hint}>添加其他睡眠设备后即可更换主睡眠设备</AppText> : null}
      {isChoosing ? (
        <View style={styles.candidates}>
          <AppText style={styles.label}>选择新的主睡眠设备</AppText>
          {others.map((other) => (
            <H5HubRow
              key={`${other.adapterId}:${other.deviceId}`}
              Icon={iconOfAdapter(other.adapterId)}
              title={deviceName(other)}
              onPress={() => {
                // Closed by hand, since the list depends on `isChoosing` alone and would stay open
                // after the role has moved to the other device.
                setChoosing(false);
                makeMain(other);
              }}
            />
          ))}
        </View>
      ) : null}
      {supportsVitals(device) ? (
        <RoleAction
          Icon={HeartPulse}
          title="主体征设备"
          caption={isVitals ? "心率、血氧等体征优先采用这台设备" : "设为心率、血氧等体征的优先数据来源"}
          isHeld={isVitals}
          label={isVitals ? "取消" : "设为主体征"}
          onPress={() => change((isVitals ? clearDeviceRole : setDeviceRole)(adapterId, deviceId, "primary_vitals"))}
        />
      ) : null}
      {roles.includes("primary_presence") ? (
        <RoleAction
          Icon={BedDouble}
          title="在床监测"
          caption="这台设备负责判断是否在床，仅适用于支持在床感应的设备"
          isHeld
          label="已启用"
        />
      ) : null}
    </>
  );
}

function RemoveRow({ device, onClose }: Omit<Props, "devices">) {
  const [isRemoving, setRemoving] = useState(false);
  // Selects the wording only, for the caption and for the failure text. The removal call is the
  // same for both kinds.
  const isCloud = isQelMqttAdapter(device.adapterId);

  async function remove() {
    // Set before the first wait, so the row is disabled and shows its spinner while the removal
    // runs, and a second press can't start another.
    setRemoving(true);
    try {
      // Must succeed before anything else happens: a rejection skips both the fetch and the
      // closing, and the user can try again from the open sheet.
      await removeSavedDevice(device);
      // `device` is the value from the render in which removal was asked for, so it still tells of
      // the role after the device has gone. The main night is then fetched anew, without holding
      // up the closing.
      if (device.roles.includes("primary_sleep")) void fetchMainNight();
      onClose();
    } catch (failure) {
      // The second argument is the fallback text, which names the account for cloud beds and
      // otherwise asks to try again later.
      alert("移除失败", readableFailure(failure, isCloud ? "解除账号绑定失败" : "请稍后再试一次"));
    }
    // Needed after success too: the content stays mounted while the sheet sinks, and this row has
    // no key that resets it. A flag left at true could block the row for the next device.
    setRemoving(false);
  }

  return (
    <Pressable
      role="button"
      aria-label="移除设备"
      aria-busy={isRemoving}
      disabled={isRemoving}
      onPress={() => askToRemove(device.adapterId, deviceName(device), () => void remove())}
      style={({ pressed }) => [styles.remove, pressed && h5Styles.pressed]}
    >
      <Trash2 size={18} strokeWidth={1.7} color={Colors.semantic.error} />
      <View style={h5Styles.hubTexts}>
        <AppText style={[h5Styles.hubTitle, styles.danger]}>移除设备</AppText>
        <AppText style={h5Styles.hubCaption}>
          {isCloud ? "解除与当前登录账号的绑定，停止云端同步" : "停止连接和自动同步，不会删除历史记录"}
        </AppText>
      </View>
      {isRemoving ? (
        <ActivityIndicator size="small" color={Colors.semantic.error} />
      ) : (
        <ChevronRight size={16} color={Colors.semantic.error} />
      )}
    </Pressable>
  );
}

interface SheetProps {
  /** Null closes the sheet. */
  device: UserDevice | null;
  /**
   * Includes the device on show, which `Roles` takes out before it offers the others.
   */
  devices: readonly UserDevice[];
  /** Counts the openings: each one begins anew. */
  opening: number;
  /**
   * Called when the sheet is dismissed and also after a successful removal.
   */
  onClose: () => void;
}

/** What one device is used for, and how it goes. */
export function RoleSheet({ device, devices, opening, onClose }: SheetProps) {
  // The sheet keeps its content while it sinks.
  const [last, setLast] = useState(device);
  // Sets state during render, which React answers by rendering again at once. The comparison ends
  // this after one extra pass, and a null never overwrites the last device.
  if (device && device !== last) setLast(device);
  // After closing, `device` is null while `last` still holds the device, so title and content
  // don't go blank during the animation. Both are null only before the first opening.
  const shown = device ?? last;
  return (
    <AppSheet
      visible={device !== null}
      onClose={onClose}
      maxHeight="86%"
      title={shown ? deviceName(shown) : "设备角色"}
      subtitle={shown ? `管理数据来源 · ${shortDeviceId(shown.deviceId)}` : undefined}
      contentStyle={styles.content}
    >
      {shown ? (
        <>
          <AppText style={styles.label}>数据来源角色</AppText>
          <Roles key={opening} device={shown} devices={devices} onClose={onClose} />
          <View style={styles.divider} />
          <RemoveRow device={shown} onClose={onClose} />
        </>
      ) : null}
    </AppSheet>
  );
}

const { body, bodyMedium } = Typography.fontFamily;

/**
 * `grows` is applied only beside the button, where it shares out the width. In the stacked column
 * it would act on the height.
 */
const styles = StyleSheet.create({
  content: { gap: Spacing.md },
  label: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.muted },
  hint: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.secondary },
  role: { gap: Spacing.md, minHeight: 60 },
  roleBeside: { flexDirection: "row", alignItems: "center" },
  roleStacked: { alignItems: "flex-start" },
  roleTexts: { minWidth: 0 },
  grows: { flex: 1 },
  roleTitle: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 6 },
  held: { flexDirection: "row", alignItems: "center", gap: 3 },
  heldText: { ...Typography.styles.caption, fontFamily: bodyMedium, color: Colors.semantic.success },
  candidates: { gap: Spacing.sm },
  divider: { height: 1, backgroundColor: Colors.border },
  remove: { flexDirection: "row", alignItems: "center", gap: Spacing.md, minHeight: 56, paddingVertical: Spacing.sm },
  danger: { color: Colors.semantic.error },
});
