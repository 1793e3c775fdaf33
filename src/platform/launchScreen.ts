import * as SplashScreen from "expo-splash-screen";

/** Keeps the launch screen up; called before anything is drawn. Neither this nor the next call may stop the start. */
export const holdLaunchScreen = () => void SplashScreen.preventAutoHideAsync().catch(() => undefined);
export const hideLaunchScreen = () => void SplashScreen.hideAsync().catch(() => undefined);
