import { Text, type TextProps } from "react-native";

/** Part of a picture: keeps its size whatever the reading preferences are. */
export const PictureText = (props: TextProps) => <Text allowFontScaling={false} {...props} />;
