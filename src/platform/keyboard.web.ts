import { phone } from "@simulator/phone";

export const subscribeKeyboard = phone.keyboard.subscribe;
export const dismissKeyboard = () => (document.activeElement as HTMLElement | null)?.blur();
export const findTypedField = async () => {
  const field = document.activeElement;
  return field?.matches("input, textarea") ? field.getBoundingClientRect() : null;
};
export const animateWithKeyboard = () => {};
export type { KeyboardPlace } from "@simulator/phone";
