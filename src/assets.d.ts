/**
 * Types pictures and sounds imported by file ending, each as one default export; `webp` gets the
 * narrower `ImageRequireSource`, where `png` and `jpg` admit any `ImageSourcePropType`.
 */
declare module "*.png" {
  import type { ImageSourcePropType } from "react-native";

  const picture: ImageSourcePropType;
  export default picture;
}

declare module "*.jpg" {
  import type { ImageSourcePropType } from "react-native";

  const picture: ImageSourcePropType;
  export default picture;
}

declare module "*.webp" {
  import type { ImageRequireSource } from "react-native";

  const picture: ImageRequireSource;
  export default picture;
}

declare module "*.wav" {
  /** A number on phones, an address in a browser. */
  const resource: number | string;
  export default resource;
}
