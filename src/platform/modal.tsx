import { Platform, Modal as SystemModal } from "react-native";

export const Modal = SystemModal;

/**
 * iPhones refuse a window beside one that stands or still goes, and say when it is gone (`onDismiss`, only of one that
 * was hidden, not unmounted). Android takes any at once, and never says it.
 */
export const modalsTakeTurns = (): boolean => Platform.OS === "ios";
