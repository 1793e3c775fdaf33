import { BackHandler } from "react-native";

/** The newest handler is asked first; it answers whether it took the press. */
export function subscribeBackButton(handler: () => boolean): () => void {
  const subscription = BackHandler.addEventListener("hardwareBackPress", handler);
  return () => subscription.remove();
}

export const exitApp = () => BackHandler.exitApp();
