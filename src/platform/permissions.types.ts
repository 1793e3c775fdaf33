/** What the phone lets the app use, or what it refuses: Androids before the twelfth count a Bluetooth scan as a look at the place. */
export type BluetoothPermission = "granted" | "noBluetooth" | "noLocation";
