import { Fragment, type ReactNode } from "react";
import { type StyleProp, StyleSheet, type TextProps, type TextStyle, useWindowDimensions } from "react-native";
import { DrawnEmoji, drawingOf } from "./DrawnEmoji";
import { AppText } from "./reading/AppText";
import { useReadingPreferences } from "./reading/ReadingPreferencesProvider";
import { readingFontSize } from "./reading/readingRules";
import { Typography } from "./theme";

const EMOJI = /(\p{Extended_Pictographic}\uFE0F?)/u;

/** Draws the emoji of a text in this style, as large as its letters; one that has no drawing stands as it is. */
export function useDrawings(style?: StyleProp<TextStyle>): (text: string) => ReactNode {
  const { fontSize = Typography.size.body, color } = StyleSheet.flatten(style) ?? {};
  const size = readingFontSize(fontSize, useReadingPreferences().size) * useWindowDimensions().fontScale;
  const tint = typeof color === "string" ? color : undefined;
  return (text) => {
    const parts = text.split(EMOJI);
    if (!parts.some(drawingOf)) return text;
    return parts.map((part, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text never change places
      <Fragment key={index}>{drawingOf(part) ? <DrawnEmoji emoji={part} size={size} color={tint} /> : part}</Fragment>
    ));
  };
}

export const DrawnText = ({ children, style, ...props }: TextProps & { children: string }) => (
  <AppText style={style} {...props}>
    {useDrawings(style)(children)}
  </AppText>
);
