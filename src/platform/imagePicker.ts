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

export interface PickedPicture {
  uri: string;
  mimeType?: string;
}

/** Lets the user choose several, in his order; none when he went back. The phone shows him its library by itself. */
export async function pickPictures(limit: number): Promise<PickedPicture[]> {
  const { assets } = await ImagePicker.launchImageLibraryAsync({
    mediaTypes: ["images"],
    allowsMultipleSelection: true,
    orderedSelection: true,
    selectionLimit: limit,
    quality: 0.8,
    // Otherwise an iPhone hands over its own form untouched, with the place in it, whatever the quality.
    preferredAssetRepresentationMode: ImagePicker.UIImagePickerPreferredAssetRepresentationMode.Compatible,
  });
  // Not every phone keeps to the limit.
  return (assets ?? []).slice(0, limit).map(({ uri, mimeType }) => ({ uri, ...(mimeType && { mimeType }) }));
}
