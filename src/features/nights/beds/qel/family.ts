/*
 * Plugs the QEL beds into the device core: their kinds, a factory of MQTT adapters for each
 * catalog entry, and their online states from the account's list. Binding a bed to the account
 * goes through the same server API.
 */
import { QEL_DEVICE_LIST, qelSpecForAdapter } from "@/features/nights/beds/qelCatalog";
import type { DeviceFamilySupport } from "@/features/nights/deviceCore/contract/link";
import type { DeviceRef } from "@/features/nights/deviceCore/contract/types";
import { bindIotDevice, fetchMyIotDevices } from "./iotApi";
import { qelKinds } from "./kinds";
import { MqttIotAdapter } from "./mqttIotAdapter";

const qelMqttAdapters = Object.fromEntries(
  QEL_DEVICE_LIST.map((spec) => [spec.adapterId, () => new MqttIotAdapter(spec)]),
);

export const qelFamily: DeviceFamilySupport = {
  ...qelKinds,
  adapters: qelMqttAdapters,
  // `strict` makes a failed request reject; otherwise it would look like an account without beds.
  async fetchOnlineStates() {
    const devices = await fetchMyIotDevices({ strict: true });
    // A bed whose state the server doesn't tell counts as offline.
    return devices.map(({ sn, online }) => ({ deviceId: sn, online: online === true }));
  },
};

/** Takes a bed into the user's account, also when it is there already. Fails with a message for the user. */
export async function bindQelDevice({ adapterId, deviceId }: DeviceRef): Promise<void> {
  // Without a spec the three stay undefined, and `bindIotDevice` uses its default product key.
  const { name: alias, model, productKey } = qelSpecForAdapter(adapterId) ?? {};
  const answer = await bindIotDevice(deviceId, { alias, model, productKey });
  if (!answer.ok) throw new Error(answer.message);
}
