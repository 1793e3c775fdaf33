import type { Feature } from "@/core/feature";
import type { DeviceControlIntent } from "./control/types";
import { forgetWifi } from "./control/wifiCredentials";

declare module "@/ui/pages" {
  interface Pages {
    devices: undefined;
    /** One device of the user, or the way to a new one. */
    deviceControl: { intent: DeviceControlIntent };
  }
}

export const deviceScreens: Feature = {
  pages: {
    devices: () => import("./myDevices/MyDevicesScreen"),
    deviceControl: () => import("./control/DeviceControlScreen"),
  },
  reset: { clear: forgetWifi },
};
