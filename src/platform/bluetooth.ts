/*
 * Puts the Bluetooth library behind the app's own interface. Values travel as Base64 inside the
 * library and as bytes outside it, so they are converted here in both directions. Scans, link
 * losses and monitors report through callbacks, the rest through promises.
 */
import { Platform } from "react-native";
import { BleManager, type Characteristic, ScanMode } from "react-native-ble-plx";
import { base64ToBytes, bytesToBase64 } from "./base64";
import type { Bluetooth, GattPlace } from "./bluetooth.types";

/**
 * The phone's Bluetooth. It is made at the first use, which is when an iPhone asks its user; from then on this answers
 * the same one.
 */
const radio = () => new BleManager();

const at = ({ deviceId, service, characteristic }: GattPlace) => [deviceId, service, characteristic] as const;

/**
 * Gives undefined for a missing value as well as for unreadable Base64, so a malformed
 * advertisement cannot throw inside the scan's callback.
 */
function bytesOf(text: string | null): Uint8Array | undefined {
  try {
    return text === null ? undefined : base64ToBytes(text);
  } catch {
    return undefined;
  }
}

/**
 * A characteristic that takes only writes without a response is writable but does not answer them.
 */
const abilitiesOf = (told: Characteristic) => ({
  uuid: told.uuid,
  isWritable: told.isWritableWithResponse || told.isWritableWithoutResponse,
  answersWrites: told.isWritableWithResponse,
  notifies: told.isNotifiable,
  indicates: told.isIndicatable,
});

export const bluetooth: Bluetooth = {
  knowsAddresses: Platform.OS === "android",
  // Being async turns a throw while the manager is made into a rejection.
  state: async () => radio().state(),
  async startScan(serviceUuids, onSighting, onFailure) {
    // Copies the readonly list for the library; null passes through and means all devices.
    const services = serviceUuids && [...serviceUuids];
    try {
      // Somebody waits for the scan: Android's own choice would listen for half a second in five.
      const how = { allowDuplicates: true, scanMode: ScanMode.LowLatency };
      await radio().startDeviceScan(services, how, (failure, device) => {
        if (failure) onFailure(failure);
        if (!device) return;
        const { id, localName, name, rssi, manufacturerData, serviceUUIDs: serviceUuids } = device;
        onSighting({ id, localName, name, rssi, serviceUuids, manufacturerData: bytesOf(manufacturerData) });
      });
    } catch (failure) {
      // Without this the scan's listener would stay beside the next scan's.
      await radio()
        .stopDeviceScan()
        .catch(() => undefined);
      // The caller gets the scan's own failure, since one from the stopping is swallowed.
      throw failure;
    }
  },
  stopScan: async () => radio().stopDeviceScan(),

  async connect(deviceId, timeout) {
    await radio().connectToDevice(deviceId, { timeout });
  },
  async disconnect(deviceId) {
    await radio().cancelDeviceConnection(deviceId);
  },
  onDisconnect(deviceId, listener) {
    // The message is undefined when the library reports no error, which listeners read as a link
    // closed in order.
    const subscription = radio().onDeviceDisconnected(deviceId, (failure) => listener(failure?.message));
    return () => subscription.remove();
  },
  async discover(deviceId) {
    // Discovery has to finish first: the library lists services and characteristics only from what
    // it has discovered.
    await radio().discoverAllServicesAndCharacteristicsForDevice(deviceId);
    const services = await radio().servicesForDevice(deviceId);
    // The services are asked side by side, and one failure rejects the whole answer.
    return Promise.all(
      services.map(async ({ uuid }) => ({
        uuid,
        characteristics: (await radio().characteristicsForDevice(deviceId, uuid)).map(abilitiesOf),
      })),
    );
  },
  requestMtu: async (deviceId, mtu) => (await radio().requestMTUForDevice(deviceId, mtu)).mtu,
  monitor(place, onValue, onFailure) {
    const subscription = radio().monitorCharacteristicForDevice(...at(place), (failure, told) => {
      const bytes = bytesOf(told?.value ?? null);
      // A failure goes before any value; a missing or unreadable value without a failure is
      // dropped silently.
      if (failure) onFailure(failure);
      else if (bytes) onValue(bytes);
    });
    return () => subscription.remove();
  },
  // A missing or unreadable value becomes an empty array, which callers cannot tell from a truly
  // empty one.
  read: async (place) => bytesOf((await radio().readCharacteristicForDevice(...at(place))).value) ?? new Uint8Array(),
  async write(place, bytes, { withResponse }) {
    const value = bytesToBase64(bytes);
    // The parentheses make `await` cover the chosen write; without them it would wait only for the
    // flag, and a failed write would go unnoticed here.
    await (withResponse
      ? radio().writeCharacteristicWithResponseForDevice(...at(place), value)
      : radio().writeCharacteristicWithoutResponseForDevice(...at(place), value));
  },
};
