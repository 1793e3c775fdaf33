import type { ExpoConfig } from "expo/config";
import { withAndroidManifest } from "expo/config-plugins";
import { version } from "./app.version.json";

const background = "#0F1528";
const camera = "CorvanVelmo需要使用相机扫描设备二维码以绑定智能枕或床垫";
const microphone = "Velmo需要麦克风用于按住说话和你主动开启的本机睡眠声音监测";
const photos = "CorvanVelmo需要访问相册以设置头像和发布内容";
const savePhotos = "CorvanVelmo需要将分享图片保存到相册";
const bluetooth = "CorvanVelmo需要使用蓝牙连接生物雷达，并给智能枕和床垫配置家庭 Wi-Fi";

/** What the phone's system is told about the app. Names and store identifiers are settings of each deployment. */
const config: ExpoConfig = {
  name: process.env.VELMO_APP_NAME ?? "CorvanVelmo",
  slug: process.env.VELMO_APP_SLUG ?? "velmo",
  scheme: "velmo",
  version,
  runtimeVersion: { policy: "appVersion" },
  orientation: "portrait",
  userInterfaceStyle: "dark",
  backgroundColor: background,
  icon: "./assets/icon.png",
  updates: { checkAutomatically: "ON_ERROR_RECOVERY", fallbackToCacheTimeout: 0 },
  // What several pages share is loaded with the first of them, not with the app.
  experiments: { reactCompiler: true, baseUrl: "/app", chunking: { mode: "granular" } },
  ios: {
    bundleIdentifier: process.env.VELMO_IOS_BUNDLE_ID ?? "app.velmo.dev",
    buildNumber: "1",
    supportsTablet: false,
    config: { usesNonExemptEncryption: false },
    infoPlist: {
      // The system's own words inside the app, such as "取消" above its photos, follow these.
      CFBundleDevelopmentRegion: "zh-Hans",
      CFBundleLocalizations: ["zh-Hans"],
      UIBackgroundModes: ["audio", "bluetooth-central"],
      NSCameraUsageDescription: camera,
      NSBluetoothAlwaysUsageDescription: bluetooth,
      NSBluetoothPeripheralUsageDescription: bluetooth,
      NSMicrophoneUsageDescription: microphone,
      NSPhotoLibraryUsageDescription: photos,
      NSPhotoLibraryAddUsageDescription: savePhotos,
    },
  },
  android: {
    package: process.env.VELMO_ANDROID_PACKAGE ?? "app.velmo.dev",
    versionCode: 5,
    softwareKeyboardLayoutMode: "resize",
    predictiveBackGestureEnabled: false,
    adaptiveIcon: {
      foregroundImage: "./assets/icon-foreground.png",
      backgroundImage: "./assets/icon-background.png",
      monochromeImage: "./assets/icon-monochrome.png",
      backgroundColor: "#1C2568",
    },
    permissions: [
      "android.permission.BLUETOOTH",
      "android.permission.BLUETOOTH_ADMIN",
      "android.permission.BLUETOOTH_SCAN",
      "android.permission.BLUETOOTH_CONNECT",
      "android.permission.ACCESS_FINE_LOCATION",
      "android.permission.ACCESS_WIFI_STATE",
      "android.permission.CHANGE_WIFI_STATE",
      "android.permission.NEARBY_WIFI_DEVICES",
      "android.permission.POST_NOTIFICATIONS",
      // Reminders on the minute: Android 12 and 13 grant it by themselves, and a newer one may bring them up to an hour late.
      "android.permission.SCHEDULE_EXACT_ALARM",
      "android.permission.CAMERA",
      "android.permission.RECORD_AUDIO",
    ],
    // Permissions that libraries ask for, and nothing in the app needs.
    blockedPermissions: [
      "android.permission.SYSTEM_ALERT_WINDOW",
      "android.permission.READ_PHONE_STATE",
      "android.permission.WRITE_SETTINGS",
      "android.permission.ACTIVITY_RECOGNITION",
    ],
  },
  web: {
    output: "single",
    bundler: "metro",
    favicon: "./assets/favicon.png",
    themeColor: background,
    backgroundColor: background,
    description: "AI 陪睡智能体 · 浏览器在线体验",
  },
  plugins: [
    "expo-sqlite",
    ["expo-secure-store", { faceIDPermission: false }],
    ["expo-sensors", { motionPermission: false }],
    ["expo-font", {}],
    [
      "expo-splash-screen",
      { image: "./assets/splash.png", imageWidth: 288, resizeMode: "contain", backgroundColor: background },
    ],
    // Sounds play on in the background. Nothing records there: neither phone lets a locked app begin the next clip.
    ["expo-audio", { microphonePermission: microphone, enableBackgroundPlayback: true }],
    // This library only plays what it is handed: no codecs, no service of its own.
    [
      "react-native-audio-api",
      {
        disableFFmpeg: true,
        disableStaticExternalLibs: true,
        iosBackgroundMode: false,
        androidForegroundService: false,
        androidPermissions: [],
      },
    ],
    // `false` for the microphone would take it from the whole app.
    ["expo-image-picker", { photosPermission: photos, cameraPermission: camera, microphonePermission: microphone }],
    ["expo-camera", { cameraPermission: camera, microphonePermission: microphone, recordAudioAndroid: false }],
    ["expo-notifications", { icon: "./assets/notification-icon.png", color: background }],
    ["expo-build-properties", { android: { usesCleartextTraffic: false } }],
  ],
};

/** Promises Android that nobody tells from the devices around the user where he is. */
export default withAndroidManifest(config, (project) => {
  for (const { $ } of project.modResults.manifest["uses-permission"] ?? []) {
    if ($["android:name"] !== "android.permission.BLUETOOTH_SCAN") continue;
    Object.assign($, { "android:usesPermissionFlags": "neverForLocation" });
  }
  return project;
});
