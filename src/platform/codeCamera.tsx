/*
 * Asks for the camera and shows its picture while looking for QR codes. Without an `onCode`
 * handler the camera gets no scan callback, so the picture stays but nothing is reported.
 */
import { Camera, CameraView } from "expo-camera";
import { StyleSheet } from "react-native";
import type { CameraPermission, CodeCameraProps } from "./codeCamera.types";

type Answer = Awaited<ReturnType<typeof Camera.getCameraPermissionsAsync>>;

/**
 * Not granted but may ask again gives "denied"; not granted and may not gives "blocked".
 */
const read = ({ granted, canAskAgain }: Answer): CameraPermission =>
  granted ? "granted" : canAskAgain ? "denied" : "blocked";

export const cameraPermission = async (): Promise<CameraPermission> => read(await Camera.getCameraPermissionsAsync());
export const askForCamera = async (): Promise<CameraPermission> => read(await Camera.requestCameraPermissionsAsync());

/** The back camera's picture, which fills its place and reads QR codes. */
export const CodeCamera = ({ onCode }: CodeCameraProps) => (
  <CameraView
    style={StyleSheet.absoluteFill}
    facing="back"
    barcodeScannerSettings={{ barcodeTypes: ["qr"] }}
    onBarcodeScanned={onCode && (({ data }) => onCode(data))}
  />
);
