import { Keyboard, LayoutAnimation, TextInput } from "react-native";

export interface KeyboardPlace {
  height: number;
  /** The top edge of the keyboard on the screen. */
  screenY: number;
}

/** Called with the keyboard's place once it stands, and with null once it is gone. */
export function subscribeKeyboard(listener: (place: KeyboardPlace | null) => void): () => void {
  const shown = Keyboard.addListener("keyboardDidShow", ({ endCoordinates: { height, screenY } }) =>
    listener({ height, screenY }),
  );
  const hidden = Keyboard.addListener("keyboardDidHide", () => listener(null));
  return () => {
    shown.remove();
    hidden.remove();
  };
}

export const dismissKeyboard = () => Keyboard.dismiss();

/** The field that is being typed in, as it stands in the window. */
export const findTypedField = (): Promise<{ top: number; bottom: number } | null> =>
  new Promise((resolve) => {
    const field = TextInput.State.currentlyFocusedInput();
    if (!field) return resolve(null);
    field.measureInWindow((_x, top, _width, height) => resolve({ top, bottom: top + height }));
  });

/** Lets the next change of the layout move as the keyboard does. */
export const animateWithKeyboard = () => LayoutAnimation.configureNext(LayoutAnimation.Presets.easeInEaseOut);
