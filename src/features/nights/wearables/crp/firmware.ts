import type { CrpFirmwareUpdateInfo } from "@/platform/crpModule.types";
import { link } from "./ringLink";

let known = { mac: "", version: "" };

/** The version of the ring that is linked, or was last; "" until it has told. */
export const getFirmwareVersion = (): string => (known.mac === link.getMac() ? known.version : "");

export async function readFirmwareVersion(): Promise<string> {
  const version = (await link.ask((ring) => ring.queryFirmwareVersion?.()))?.version;
  if (version) known = { mac: link.getMac(), version };
  return getFirmwareVersion();
}

export const checkFirmwareUpdate = async (): Promise<CrpFirmwareUpdateInfo> =>
  (await link.ask((ring) => ring.checkFirmwareUpdate?.())) ?? { hasUpdate: false };
