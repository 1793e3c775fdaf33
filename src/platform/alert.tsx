import { Alert } from "react-native";
import type { ShowAlert } from "./alert.types";

/** The system's own dialog. Without buttons it has one that closes it. */
export const alert: ShowAlert = (title, message, buttons) => Alert.alert(title, message, buttons);

/** The phone draws its dialogs itself; the browser needs a place for them. */
export const AlertHost = () => null;
