/*
 * Shows the outcome of a payment in a confirm sheet, with a mark and colour for good or bad. The
 * caller opens it by passing told and closes it by passing null, while a copy of the last outcome
 * feeds the texts.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import type { Told } from "@/features/play/shop/outcomeTexts";
import { Colors, H5ConfirmSheet, Spacing } from "@/ui";
import { CircleCheck, TriangleAlert } from "@/ui/lineIcons";

interface Props {
  told: Told | null;
  /** What the button says when all went well. */
  doneLabel?: string;
  onConfirm: () => void;
  onClose: () => void;
}

/** What came of a payment. The words stay while the sheet goes. */
export function ResultSheet({ told, doneLabel = "知道了", onConfirm, onClose }: Props) {
  const [last, setLast] = useState(told);
  // Set during render, so React draws again at once with the new words. The comparison with last
  // stops this from looping.
  if (told && told !== last) setLast(told);
  // Before the first outcome last is null, and these defaults fill a sheet that isn't visible yet.
  const { isGood = false, title = "", subtitle } = last ?? {};
  const Mark = isGood ? CircleCheck : TriangleAlert;
  return (
    <H5ConfirmSheet
      visible={told !== null}
      title={title}
      subtitle={subtitle}
      confirmLabel={isGood ? doneLabel : "知道了"}
      onConfirm={onConfirm}
      onClose={onClose}
    >
      <View aria-hidden style={styles.mark}>
        <Mark size={56} strokeWidth={1.5} color={isGood ? Colors.semantic.success : Colors.semantic.warning} />
      </View>
    </H5ConfirmSheet>
  );
}

const styles = StyleSheet.create({ mark: { alignItems: "center", paddingVertical: Spacing.lg } });
