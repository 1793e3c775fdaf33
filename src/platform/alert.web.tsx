/*
 * Shows one dialog at a time in the browser. `alert` stores the request in the module's `shown`
 * slot and the emitter wakes `AlertHost`, which has to be mounted for anything to appear. A press
 * empties the slot and runs the button's `onPress`; `askInTurn` has wrapped that handler, so it
 * also brings up the next dialog in the queue. No time limit is passed here, so an unanswered
 * dialog holds back the others.
 */
import { type ComponentRef, useEffect, useRef, useSyncExternalStore } from "react";
import { Modal, Pressable, ScrollView, StyleSheet, Text, View } from "react-native";
import { createEmitter } from "@/core/emitter";
import type { AlertButton } from "./alert.types";
import { askInTurn, noteTap } from "./alertPace";

interface Dialog {
  id: number;
  title: string;
  message: string;
  buttons: AlertButton[];
}

const changes = createEmitter();
let shown: Dialog | null = null;
let count = 0;

/**
 * The slot is filled before the emit because a woken subscriber reads `shown` again at once.
 */
function setShown(next: Dialog | null) {
  shown = next;
  changes.emit();
}

/** Draws the system's dialogs, which a browser has none of. */
export const alert = askInTurn((title, message = "", buttons = []) => {
  count += 1;
  setShown({ id: count, title, message, buttons });
});

export function AlertHost() {
  // Snapshots are compared by identity: a dialog changed in place would not be drawn again, so
  // each request stores a new object.
  const dialog = useSyncExternalStore(changes.subscribe, () => shown);
  useEffect(() => {
    // A mouse touches nothing.
    document.addEventListener("mousedown", noteTap, true);
    // Removal needs the same function and the same capture flag, or the listener would stay.
    return () => document.removeEventListener("mousedown", noteTap, true);
  }, []);
  // A new id as key mounts a fresh dialog even when one follows another directly, so the focus
  // effect runs again.
  return dialog ? <AlertDialog key={dialog.id} {...dialog} /> : null;
}

function AlertDialog({ title, message, buttons }: Dialog) {
  const panel = useRef<ComponentRef<typeof View>>(null);
  useEffect(() => panel.current?.focus(), []);

  // The slot is emptied first, so that nothing the button's handler may show is wiped out
  // afterwards.
  function choose(button?: AlertButton) {
    setShown(null);
    button?.onPress?.();
  }
  const dismiss = () => {
    // Escape counts as the cancel button, or else as the only button. With two buttons and no
    // cancel it does nothing, and the dialog stays until one is pressed.
    const cancel = buttons.find(({ style }) => style === "cancel") ?? (buttons.length === 1 ? buttons[0] : undefined);
    if (cancel) choose(cancel);
  };

  return (
    // With an animation the Escape key would be deaf until its end.
    <Modal transparent animationType="none" onRequestClose={dismiss}>
      <View style={styles.shade}>
        <View ref={panel} role="alertdialog" aria-modal aria-label={title} tabIndex={-1} style={styles.panel}>
          <ScrollView contentContainerStyle={styles.texts}>
            <Text style={styles.title}>{title}</Text>
            {message ? <Text style={styles.message}>{message}</Text> : null}
          </ScrollView>
          <View style={buttons.length === 2 ? styles.row : undefined}>
            {buttons.map((button) => (
              <Pressable key={button.text} role="button" style={styles.button} onPress={() => choose(button)}>
                <Text style={[styles.buttonText, button.style && styles[button.style]]}>{button.text}</Text>
              </Pressable>
            ))}
          </View>
        </View>
      </View>
    </Modal>
  );
}

const line = "rgba(255,255,255,0.08)";
/**
 * The keys `default`, `cancel` and `destructive` must match the button styles, since the dialog
 * looks them up by that name.
 */
const styles = StyleSheet.create({
  shade: { flex: 1, alignItems: "center", justifyContent: "center", padding: 32, backgroundColor: "rgba(5,7,15,0.72)" },
  panel: {
    width: "100%",
    maxWidth: 320,
    maxHeight: "80%",
    borderRadius: 20,
    backgroundColor: "#1C2238",
    outlineStyle: "solid",
    outlineWidth: 0,
  },
  texts: { padding: 22, gap: 8 },
  title: { color: "#EDF0F7", fontSize: 17, lineHeight: 24, fontWeight: "600", textAlign: "center" },
  message: { color: "#A6AFC3", fontSize: 14, lineHeight: 21, textAlign: "center" },
  row: { flexDirection: "row" },
  button: {
    flexGrow: 1,
    flexBasis: 0,
    minHeight: 48,
    alignItems: "center",
    justifyContent: "center",
    padding: 8,
    borderTopWidth: 1,
    borderColor: line,
  },
  buttonText: { color: "#8B9DFF", fontSize: 16, fontWeight: "600", textAlign: "center" },
  default: {},
  cancel: { color: "#A6AFC3", fontWeight: "500" },
  destructive: { color: "#F87171" },
});
