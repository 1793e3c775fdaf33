import * as ImagePicker from "expo-image-picker";

/** Lets the user choose and crop one picture; "refused" when the library may not be read, null when he chose none. */
export async function pickPicture(): Promise<string | "refused" | null> {
  const { granted } = await ImagePicker.requestMediaLibraryPermissionsAsync();
  if (!granted) return "refused";
  const result = await ImagePicker.launchImageLibraryAsync({
    mediaTypes: ["images"],
    allowsEditing: true,
    aspect: [1, 1],
    quality: 0.85,
  });
  return (!result.canceled && result.assets[0]?.uri) || null;
}
