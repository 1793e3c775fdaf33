import * as SplashScreen from "expo-splash-screen";

/** Asked for before anything is drawn; neither call may stop the start. */
export const holdLaunchScreen = () => void SplashScreen.preventAutoHideAsync().catch(() => undefined);
export const hideLaunchScreen = () => void SplashScreen.hideAsync().catch(() => undefined);
