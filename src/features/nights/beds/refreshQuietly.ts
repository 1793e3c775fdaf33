import { createLog } from "@/core/log";
import { pullLastData } from "@/features/nights/deviceCore/nights/pulls";

const log = createLog("DeviceControl");

/** After each command of a panel the device is asked again. */
export const refreshQuietly = () => void pullLastData().catch((failure: unknown) => log.warn("refresh:", failure));
