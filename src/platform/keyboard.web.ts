import { phone } from "@simulator/phone";
import { coveredHeight } from "./keyboardPlace";

export const doScrollersAvoidKeyboard = false;
/** The height of the phone's screen, which may be a frame on a larger one. */
export const getScreenHeight = () => window.innerHeight;
export const subscribeKeyboard = (listener: (covered: number | null) => void) =>
  phone.keyboard.subscribe((place) => listener(place && coveredHeight(place, getScreenHeight())));
export function dismissKeyboard(): void {
  (document.activeElement as HTMLElement | null)?.blur();
  phone.keyboard.hide();
}
export const findTypedField = async () => {
  const field = document.activeElement;
  return field?.matches("input, textarea") ? field.getBoundingClientRect() : null;
};
export const animateWithKeyboard = () => {};
