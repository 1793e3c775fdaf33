/*
 * Sets a small lock beside a muted caption and centres the two as a pair. It only displays `text`:
 * the wording, and whatever has to stand behind it, belong to the caller.
 */
import { StyleSheet, View } from "react-native";
import { LockKeyhole } from "./lineIcons";
import { AppText } from "./reading/AppText";
import { Colors, Typography } from "./theme";

/** A promise about who reads what is written here. */
export const PrivateNote = ({ text }: { text: string }) => (
  <View style={styles.row}>
    <LockKeyhole size={13} color={Colors.text.muted} strokeWidth={1.7} />
    <AppText style={styles.text}>{text}</AppText>
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", justifyContent: "center", gap: 5 },
  text: { ...Typography.styles.caption, color: Colors.text.muted },
});
