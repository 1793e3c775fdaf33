import { Dimensions, Keyboard, LayoutAnimation, Platform, TextInput } from "react-native";
import { coveredHeight } from "./keyboardPlace";

/** An iPhone's scroll views keep clear of the keyboard by themselves (`automaticallyAdjustKeyboardInsets`). */
export const doScrollersAvoidKeyboard = Platform.OS === "ios";

/** The height of the whole screen, with the system's bars. */
export const getScreenHeight = () => Dimensions.get("screen").height;

/** Called with how much of the screen it covers once the keyboard stands, and with null once it is gone. */
export function subscribeKeyboard(listener: (covered: number | null) => void): () => void {
  const shown = Keyboard.addListener("keyboardDidShow", ({ endCoordinates }) =>
    listener(coveredHeight(endCoordinates, getScreenHeight())),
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
