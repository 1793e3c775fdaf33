/*
 * Shows the first few of the given rows and a link that unfolds or folds the rest.
 */
import { type ReactNode, useState } from "react";
import { View } from "react-native";
import { TextLink } from "@/ui";

interface Props {
  rows: ReactNode[];
  /** How many stand there before somebody wants them all. */
  shown: number;
  label: string;
}

/**
 * With ten rows and `shown` at 4 the link appears; with four or fewer it does not. A `shown` of 0
 * hides the rows until asked for.
 */
export function Folded({ rows, shown, label }: Props) {
  const [isOpen, setOpen] = useState(false);
  return (
    <View style={{ alignItems: "stretch" }}>
      {isOpen ? rows : rows.slice(0, shown)}
      {rows.length > shown ? (
        <View style={{ alignItems: "flex-start", paddingVertical: 12 }}>
          <TextLink label={isOpen ? "收起" : label} onPress={() => setOpen(!isOpen)} />
        </View>
      ) : null}
    </View>
  );
}
