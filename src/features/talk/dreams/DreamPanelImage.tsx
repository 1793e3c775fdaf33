import { useEffect, useState } from "react";
import { ActivityIndicator, Image, StyleSheet, View } from "react-native";
import { SvgXml } from "react-native-svg";
import { findDreamImage, isSvgDreamImage, svgInAddress } from "@/features/mind/dreams/pictures/pictureFiles";
import { readTextFile } from "@/platform/fileSystem";
import { Colors } from "@/ui";

interface Shown {
  uri: string;
  /** Where the picture lies; none while it is looked for, or when this phone doesn't have it. */
  address?: string;
  svg?: string;
}

async function openPicture(uri: string): Promise<Shown> {
  try {
    const address = (await findDreamImage(uri)) ?? undefined;
    if (!address || !isSvgDreamImage(address)) return { uri, address };
    return { uri, address, svg: address.startsWith("data:") ? svgInAddress(address) : await readTextFile(address) };
  } catch {
    return { uri };
  }
}

interface Props {
  uri: string;
  width: number;
  height: number;
  borderRadius?: number;
  /** Whether it is part of a picture for others, who see it by day. */
  isBright?: boolean;
}

/** One picture of a dream: painted by the server, or drawn by the phone. */
export function DreamPanelImage({ uri, width, height, borderRadius = 8, isBright = false }: Props) {
  const [shown, setShown] = useState<Shown>();
  useEffect(() => {
    let isLeft = false;
    void openPicture(uri).then((picture) => !isLeft && setShown(picture));
    return () => {
      isLeft = true;
    };
  }, [uri]);
  const isOpen = shown?.uri === uri;
  return (
    <View style={[styles.box, { width, height, borderRadius }]}>
      {!isOpen ? (
        <ActivityIndicator size="small" color={Colors.brand.primaryLight} />
      ) : shown.svg ? (
        <View style={!isBright && styles.dim}>
          <SvgXml xml={shown.svg} width={width} height={height} preserveAspectRatio="xMidYMid slice" />
        </View>
      ) : shown.address ? (
        <Image
          source={{ uri: shown.address }}
          resizeMode="cover"
          style={[!isBright && styles.dim, { width, height }]}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { alignItems: "center", justifyContent: "center", overflow: "hidden", backgroundColor: Colors.bg.card },
  /** Dreams have large moons, and are looked at in the dark. */
  dim: { opacity: 0.76 },
});
