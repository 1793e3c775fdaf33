/*
 * Notes a shared address in the simulated phone's `shares`, or answers false and notes nothing
 * without a share sheet.
 */
import { phone } from "@simulator/phone";

async function share(address: string): Promise<boolean> {
  if (phone.hasShareSheet) phone.shares.push(address);
  return phone.hasShareSheet;
}

export const shareFile = (uri: string, _mimeType: string, _title: string): Promise<boolean> => share(uri);
export const shareLink = (url: string, _title: string): Promise<boolean> => share(url);
