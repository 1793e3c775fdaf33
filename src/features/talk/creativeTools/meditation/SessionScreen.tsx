/*
 * A full-screen modal painted in the caller's colour, with the play's children drawn first and a
 * close button laid over them. The button and the platform's own close request both end in
 * onClose, and visibility stays with the caller, so nothing here closes by itself.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppModal, Pressable } from "@/ui";
import { X } from "@/ui/lineIcons";

interface Props {
  visible: boolean;
  color: string;
  onClose: () => void;
  children: ReactNode;
}

/** The dark room around both plays, with one way out. */
export function SessionScreen({ visible, color, onClose, children }: Props) {
  // The button is positioned absolutely, so it has to add the top inset itself to stay below a
  // notch or status bar.
  const insets = useSafeAreaInsets();
  return (
    <AppModal visible={visible} transparent animationType="fade" onRequestClose={onClose} aria-label="冥想引导">
      <View style={[styles.room, { backgroundColor: color }]}>
        {children}
        <Pressable
          role="button"
          aria-label="结束冥想"
          onPress={onClose}
          style={({ pressed }) => [styles.close, { top: insets.top + 8 }, pressed && styles.pressed]}
        >
          <X size={22} strokeWidth={1.5} color="rgba(200,206,230,0.5)" />
        </Pressable>
      </View>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  room: { flex: 1, overflow: "hidden" },
  close: { position: "absolute", right: 12, width: 48, height: 48, alignItems: "center", justifyContent: "center" },
  pressed: { opacity: 0.6 },
});
