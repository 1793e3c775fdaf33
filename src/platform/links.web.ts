import { phone } from "@simulator/phone";
import { Linking } from "react-native";

export async function openLink(url: string): Promise<boolean> {
  phone.links.push(url);
  return (
    phone.opensLinks &&
    Linking.openURL(url).then(
      () => true,
      () => false,
    )
  );
}

export const openAppSettings = async (): Promise<void> => void phone.links.push("app-settings:");
