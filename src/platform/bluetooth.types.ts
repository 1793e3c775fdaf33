/** One advertisement that the phone heard. */
export interface BluetoothSighting {
  /** By what the phone knows the device: on Android its address, on an iPhone a name of the phone's own. */
  id: string;
  localName?: string | null;
  name?: string | null;
  /** Signal in dBm. */
  rssi?: number | null;
  /** Absent when the device sends none, or none that can be read. */
  manufacturerData?: Uint8Array;
  /** Which services it offers, as far as it says so. */
  serviceUuids?: readonly string[] | null;
}

export interface GattCharacteristic {
  uuid: string;
  /** With a response or without. */
  isWritable: boolean;
  /** It can be written with a response. */
  answersWrites: boolean;
  notifies: boolean;
  indicates: boolean;
}

export interface GattService {
  uuid: string;
  characteristics: GattCharacteristic[];
}

/** Where to read, write or listen on a linked device. */
export interface GattPlace {
  deviceId: string;
  service: string;
  characteristic: string;
}

/** The phone's Bluetooth for devices without an SDK of their maker. Whatever waits may fail. */
export interface Bluetooth {
  /** False on iPhones, where only an advertisement tells which device has an address. */
  readonly knowsAddresses: boolean;
  /** "PoweredOn" when it can be used, "Unknown" right after the start of the app. */
  state(): Promise<string>;
  /** Tells every advertisement, also repeated ones; of all devices when no service is given. */
  startScan(
    serviceUuids: readonly string[] | null,
    onSighting: (sighting: BluetoothSighting) => void,
    onFailure: (failure: unknown) => void,
  ): Promise<void>;
  stopScan(): Promise<void>;

  connect(deviceId: string, timeoutMs: number): Promise<void>;
  /** Also ends a connect that is under way. */
  disconnect(deviceId: string): Promise<void>;
  /** Answers the release. The reason is missing when the link was closed in order. */
  onDisconnect(deviceId: string, listener: (reason?: string) => void): () => void;
  discover(deviceId: string): Promise<GattService[]>;
  /** Answers what the device grants. */
  requestMtu(deviceId: string, mtu: number): Promise<number>;
  /** Listens to a characteristic; answers the release. */
  monitor(place: GattPlace, onValue: (bytes: Uint8Array) => void, onFailure: (failure: unknown) => void): () => void;
  read(place: GattPlace): Promise<Uint8Array>;
  write(place: GattPlace, bytes: Uint8Array, options: { withResponse: boolean }): Promise<void>;
}
