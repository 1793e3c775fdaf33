import { Keyboard, LayoutAnimation } from "react-native";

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

/** Lets the next change of the layout move as the keyboard does. */
export const animateWithKeyboard = () => LayoutAnimation.configureNext(LayoutAnimation.Presets.easeInEaseOut);
