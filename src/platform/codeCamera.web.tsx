/*
 * Stands in for the camera in a browser: what is submitted in a text field goes to `onCode`, and
 * the permission is kept on the simulated phone. Reading and asking share `phone.camera`, so a
 * grant or refusal outlasts the call that asked for it.
 */
import { phone } from "@simulator/phone";
import { StyleSheet, TextInput, View } from "react-native";
import type { CameraPermission, CodeCameraProps } from "./codeCamera.types";

export const cameraPermission = async (): Promise<CameraPermission> => phone.camera.permission;
export async function askForCamera(): Promise<CameraPermission> {
  // Asking shows no dialog: the answer prepared on the phone becomes the permission, which
  // `cameraPermission` tells from then on.
  phone.camera.permission = phone.camera.answer;
  return phone.camera.permission;
}

/** A browser reads no codes by itself: what the code says is typed instead. */
export const CodeCamera = ({ onCode }: CodeCameraProps) => (
  <View style={styles.place}>
    <TextInput
      aria-label="二维码内容"
      placeholder="输入二维码内容，按回车"
      placeholderTextColor="#8791A8"
      autoCapitalize="none"
      autoCorrect={false}
      submitBehavior="submit"
      onSubmitEditing={({ nativeEvent }) => onCode?.(nativeEvent.text)}
      style={styles.field}
    />
  </View>
);

const styles = StyleSheet.create({
  place: { ...StyleSheet.absoluteFill, justifyContent: "flex-end", padding: 14, backgroundColor: "#0A0E1C" },
  field: {
    minHeight: 44,
    paddingHorizontal: 14,
    borderRadius: 12,
    color: "#EDF0F7",
    fontSize: 16,
    backgroundColor: "rgba(255,255,255,0.08)",
  },
});
