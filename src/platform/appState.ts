import { AppState } from "react-native";

/** Called with every change between being in front and being left. */
export function subscribeAppState(listener: (isActive: boolean) => void): () => void {
  const subscription = AppState.addEventListener("change", (state) => listener(state === "active"));
  return () => subscription.remove();
}

export const isAppActive = (): boolean => AppState.currentState === "active";
